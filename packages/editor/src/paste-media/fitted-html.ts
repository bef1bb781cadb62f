import { BOOKMARK_ANCHOR, FILE_ANCHOR } from '../nodes/block-anchors';
import { gapsIn, MOST_GAPS } from '../nodes/table-gaps';
import { asideToBlockquote } from './aside-to-blockquote';
import { unwrapLayoutTables } from './layout-tables';
import { joinOfficeLists, markTasks, splitAtNumbers } from './outside-lists';
import { writeOwnPaths } from './own-addresses';
import { fitCodeBlocks, writeOutFormulas, writeOutSigns } from './outside-words';

const HEADINGS = 'h1, h2, h3, h4, h5, h6';
/** Elements that are separate blocks in a body, but can be in the middle of a sentence in HTML. */
const WORDLESS_BLOCKS = `img, a${FILE_ANCHOR}, a${BOOKMARK_ANCHOR}`;
/** Blocks that a table cell cannot contain. Their text is kept there as plain lines. */
const LINE_BLOCKS = `${HEADINGS}, ul, ol, li, blockquote, pre, hr, table, thead, tbody, tfoot, tr, td, th`;
const LINES = `p, ${HEADINGS}`;

const BLOCKS = `p, div, ${LINE_BLOCKS}`;

const MISFIT = /<\s*(?:t[dh]|li|blockquote|img|a|br|pre|sup|math)[\s/>]|mso-list|vertical-align/i;
const CELL_TAG = /<\s*t[dh][\s>]/i;

const NESTABLE = 'ul, ol, blockquote';
/** How deep lists and quotes may be nested. Hundreds of levels would slow down or crash every window with the body. */
const DEEPEST = 20;

/** Merged cells are filled with real cells, so a huge number would block every window that opens the body. */
export const WIDEST_SPAN = 100;
/** The left and right padding of a cell together, in pixels. */
const CELL_PADDING = 24;

/**
 * Converts HTML from outside to a structure that a body allows. Otherwise, ProseMirror would split tables, lists and
 * lines where they contain something that is not allowed, and leave empty lines. `origin` is the site's.
 */
export function fittedHtml(html: string, origin?: string): string {
  const quoted = asideToBlockquote(html.replaceAll('\v', '<br>'));
  if (!MISFIT.test(quoted)) return quoted;
  // A document that is parsed this way runs no scripts and loads nothing.
  const doc = new DOMParser().parseFromString(quoted, 'text/html');
  // This parser removes rows without a table around them, so ProseMirror must read them.
  if (CELL_TAG.test(quoted) && !doc.querySelector('table')) return quoted;

  // In a body, text cannot be code and a link at the same time. The link is kept, because its address would be lost.
  for (const code of doc.querySelectorAll('a code, code:has(a):not(pre code)'))
    code.replaceWith(...code.childNodes);
  unwrapLayoutTables(doc);
  fitDepth(doc);
  if (origin) writeOwnPaths(doc, origin);
  writeOutFormulas(doc);
  writeOutSigns(doc);
  fitCodeBlocks(doc);
  joinOfficeLists(doc);
  splitAtNumbers(doc);
  markTasks(doc);
  fitEmptyLines(doc);
  fitTableCells(doc);
  freeBlocksFromLines(doc);
  fitListItems(doc);
  return doc.documentElement.innerHTML;
}

/** Moves what is nested too deeply to the deepest level that is allowed. */
function fitDepth(doc: Document): void {
  const depths = new Map<Element | null | undefined, number>();
  for (const block of doc.querySelectorAll(NESTABLE)) {
    const depth = (depths.get(block.parentElement?.closest(NESTABLE)) ?? 0) + 1;
    if (depth > DEEPEST) block.replaceWith(...block.childNodes);
    else depths.set(block, depth);
  }
}

/**
 * A line break without other content is one empty line. ProseMirror would either read it as a line with a break in
 * it, which is two lines, or remove the empty line if it is a `div`, as in mails. A line break that ends a line with
 * words shows nothing.
 */
function fitEmptyLines(doc: Document): void {
  for (const lineBreak of doc.querySelectorAll('br')) {
    const [before, after] = [
      shownBeside(lineBreak, 'previousSibling'),
      shownBeside(lineBreak, 'nextSibling'),
    ];
    const isBlock = (node: Node | null) => node instanceof Element && node.matches(BLOCKS);
    if (isBlock(before) && isBlock(after)) lineBreak.replaceWith(doc.createElement('p'));
    else if (before && lineBreak.nextSibling && isBlock(after ?? lineBreak.parentNode)) lineBreak.remove();
    else if (!before && !after) {
      const line = lineBreak.parentElement!;
      line.replaceChildren(lineBreak);
      if (line.matches('div')) line.replaceWith(doc.createElement('p'));
    }
  }
}

function shownBeside(node: Node, side: 'previousSibling' | 'nextSibling'): Node | null {
  let beside = node[side];
  while (beside && !(beside instanceof Element) && !(beside instanceof Text && beside.data.trim()))
    beside = beside[side];
  return beside;
}

/**
 * A cell can only contain paragraphs. Lists, headings and inner tables are converted to lines, and pictures are moved
 * after the table.
 */
function fitTableCells(doc: Document): void {
  for (const table of doc.querySelectorAll<HTMLTableElement>('table:not(table table)')) {
    table.after(...table.querySelectorAll(WORDLESS_BLOCKS));
    for (const list of table.querySelectorAll('ol')) writeOutNumbers(list);
    for (const block of table.querySelectorAll(`:scope :is(td, th) :is(${LINE_BLOCKS})`)) {
      const line = doc.createElement('div');
      if (block.localName === 'pre') line.style.whiteSpace = 'pre';
      line.append(...block.childNodes);
      block.replaceWith(line);
    }
    const wideCells = table.querySelectorAll<HTMLTableCellElement>('[colspan]');
    for (const cell of wideCells) cell.colSpan = Math.min(cell.colSpan, WIDEST_SPAN);
    if (gapsIn(Array.from(table.rows, ({ cells }) => [...cells])) > MOST_GAPS)
      for (const cell of wideCells) cell.colSpan = 1;
    fillShortRows(table);
    fitColumnWidths(table);
  }
}

function writeOutNumbers(list: HTMLOListElement): void {
  const items = [...list.children].filter((child) => child.localName === 'li');
  for (const [index, item] of items.entries()) {
    let line = item;
    for (
      let first = firstShown(line);
      first instanceof Element && first.matches(BLOCKS);
      first = firstShown(line)
    )
      line = first;
    line.prepend(`${list.start + index}. `);
  }
}

/**
 * The editor would add missing cells at the start of some rows, and push the others below wrong headings. Where a cell
 * reaches over several rows, it is left to the editor to find out which cells are missing.
 */
function fillShortRows(table: HTMLTableElement): void {
  if (table.querySelector('[rowspan]:not([rowspan="1"])')) return;
  const rows = Array.from(table.rows, (row) => {
    const length = [...row.cells].reduce((sum, { colSpan }) => sum + colSpan, 0);
    return { row, length };
  });
  const longest = rows.reduce((most, { length }) => Math.max(most, length), 0);
  for (const { row, length } of rows)
    for (let at = length; at < longest; at++)
      row.append(row.ownerDocument.createElement(row.cells[0]?.localName ?? 'td'));
}

/**
 * Spreadsheets may set one width for several columns, and use less padding. A relative width, such as "20%" or
 * "128*", would be read as pixels.
 */
function fitColumnWidths(table: Element): void {
  for (const column of table.querySelectorAll<HTMLTableColElement>('col[width]')) {
    const width = /^(\d+)(?:\.\d+)?(?:px)?$/.exec(column.width)?.[1];
    if (width) column.width = String(Number(width) + CELL_PADDING);
    else column.removeAttribute('width');
    const { span } = column;
    column.removeAttribute('span');
    for (let more = 1; more < Math.min(span, WIDEST_SPAN); more++) column.after(column.cloneNode());
  }
}

/** Splits a line at each picture in it: the text before it, the picture, the text after it. */
function freeBlocksFromLines(doc: Document): void {
  // A line may have thousands of pictures. So only one range is used, because each change of the document updates all
  // ranges, and what is left of a line is only read at the end.
  const before = doc.createRange();
  const rests = new Set<Element>();
  const dropIfEmpty = (part: Element) => {
    if (!part.textContent.trim() && !part.querySelector(WORDLESS_BLOCKS)) part.remove();
  };
  for (const block of doc.querySelectorAll(WORDLESS_BLOCKS)) {
    const line = block.closest(LINES);
    if (!line) continue;
    before.setStart(line, 0);
    before.setEndBefore(block);
    const start = line.cloneNode(false) as Element;
    start.append(before.extractContents());
    line.before(start, block);
    dropIfEmpty(start);
    rests.add(line);
  }
  rests.forEach(dropIfEmpty);
}

/** An item must begin with a paragraph, so if it begins with a list or with code, an empty one is added. */
function fitListItems(doc: Document): void {
  for (const item of doc.querySelectorAll('li')) {
    const first = firstShown(item);
    if (first instanceof Element && first.matches(`${LINE_BLOCKS}, ${WORDLESS_BLOCKS}`))
      item.prepend(doc.createElement('p'));
  }
}

const firstShown = (parent: Element) =>
  [...parent.childNodes].find((node) => node instanceof Element || node.textContent?.trim());
