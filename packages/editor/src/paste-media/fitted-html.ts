import { BOOKMARK_ANCHOR, FILE_ANCHOR } from '../nodes/block-anchors';
import { asideToBlockquote } from './aside-to-blockquote';
import { joinOfficeLists, markTasks } from './outside-lists';
import { writeOwnPaths } from './own-addresses';
import { fitCodeBlocks, writeOutFormulas, writeOutSigns } from './outside-words';

const HEADINGS = 'h1, h2, h3, h4, h5, h6';
/** Blocks in a body, which HTML may hold in the middle of a sentence. */
const WORDLESS_BLOCKS = `img, a${FILE_ANCHOR}, a${BOOKMARK_ANCHOR}`;
/** Blocks that a cell can only hold as its lines. */
const LINE_BLOCKS = `${HEADINGS}, ul, ol, li, blockquote, pre, hr, table, thead, tbody, tfoot, tr, td, th`;
const LINES = `p, ${HEADINGS}`;

const BLOCKS = `p, div, ${LINE_BLOCKS}`;

const MISFIT = /<\s*(?:t[dh]|li|img|a|br|pre|sup|math)[\s/>]|mso-list|vertical-align/i;
const CELL_TAG = /<\s*t[dh][\s>]/i;

/** A span is filled up with real cells, so a huge one would freeze every window that opens the body. */
const WIDEST_SPAN = 100;
/** Beside the words of a cell, left and right together, in pixels. */
const CELL_PADDING = 24;

/**
 * HTML from outside, in the shape of a body. ProseMirror cuts a table, a list or a line apart at whatever may not
 * stand in it, and leaves empty lines behind. `origin` is the site's.
 */
export function fittedHtml(html: string, origin?: string): string {
  const quoted = asideToBlockquote(html.replaceAll('\v', '<br>'));
  if (!MISFIT.test(quoted)) return quoted;
  // A document that is parsed this way runs no script and loads nothing.
  const doc = new DOMParser().parseFromString(quoted, 'text/html');
  // Rows without a table around them are dropped by this parser, and are ProseMirror's to read.
  if (CELL_TAG.test(quoted) && !doc.querySelector('table')) return quoted;

  // A body cannot hold text that is code and a link at once. The link is kept, since its address would be lost.
  for (const code of doc.querySelectorAll('a code, code:has(a):not(pre code)'))
    code.replaceWith(...code.childNodes);
  if (origin) writeOwnPaths(doc, origin);
  writeOutFormulas(doc);
  writeOutSigns(doc);
  fitCodeBlocks(doc);
  joinOfficeLists(doc);
  markTasks(doc);
  fitEmptyLines(doc);
  fitTableCells(doc);
  freeBlocksFromLines(doc);
  fitListItems(doc);
  return doc.documentElement.innerHTML;
}

/**
 * A break that stands alone is one empty line. ProseMirror would read a line with a break in it, which is two, or drop
 * the empty line when it is a `div`, as in mails.
 */
function fitEmptyLines(doc: Document): void {
  for (const lineBreak of doc.querySelectorAll('br')) {
    const [before, after] = [
      shownBeside(lineBreak, 'previousSibling'),
      shownBeside(lineBreak, 'nextSibling'),
    ];
    const isBlock = (node: Node | null) => node instanceof Element && node.matches(BLOCKS);
    if (isBlock(before) && isBlock(after)) lineBreak.replaceWith(doc.createElement('p'));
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

/** A cell holds only paragraphs. Lists, headings and inner tables become its lines, and pictures follow the table. */
function fitTableCells(doc: Document): void {
  for (const table of doc.querySelectorAll('table:not(table table)')) {
    table.after(...table.querySelectorAll(WORDLESS_BLOCKS));
    for (const block of table.querySelectorAll(`:scope :is(td, th) :is(${LINE_BLOCKS})`)) {
      const line = doc.createElement('div');
      line.append(...block.childNodes);
      block.replaceWith(line);
    }
    for (const cell of table.querySelectorAll<HTMLTableCellElement>('[colspan]'))
      cell.colSpan = Math.min(cell.colSpan, WIDEST_SPAN);
    fitColumnWidths(table);
  }
}

/**
 * Spreadsheets give one width to several columns, and leave their words less room at the sides. A share of the page,
 * such as "20%" or "128*", would be read as pixels.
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

/** Cuts a line at each picture in it: the words before, the picture, the words after. */
function freeBlocksFromLines(doc: Document): void {
  for (const block of doc.querySelectorAll(WORDLESS_BLOCKS)) {
    const line = block.closest(LINES);
    if (!line) continue;
    const before = doc.createRange();
    before.setStart(line, 0);
    before.setEndBefore(block);
    const start = line.cloneNode(false) as Element;
    start.append(before.extractContents());
    line.before(start, block);
    for (const part of [start, line])
      if (!part.textContent.trim() && !part.querySelector(WORDLESS_BLOCKS)) part.remove();
  }
}

/** An item opens with a paragraph, so one that opens with a list or with code gets an empty one. */
function fitListItems(doc: Document): void {
  for (const item of doc.querySelectorAll('li')) {
    const first = [...item.childNodes].find((node) => node instanceof Element || node.textContent?.trim());
    if (first instanceof Element && first.matches(`${LINE_BLOCKS}, ${WORDLESS_BLOCKS}`))
      item.prepend(doc.createElement('p'));
  }
}
