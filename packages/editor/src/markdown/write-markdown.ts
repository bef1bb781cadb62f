import type { Node, NodeType } from '@tiptap/pm/model';
import { TableMap } from '@tiptap/pm/tables';
import { itemMark } from '../content-editor/clipboard/clipboard-text';
import { isListKind } from '../nodes/lists/list-kinds';
import { textOf } from '../nodes/node-attributes';
import { EMPTY_LINE } from './body-html-rule';
import { markdownAddress, markdownTitle } from './markdown-address';
import { escapeText, writeLine } from './write-line';

/** Blocks that may stand right behind an item's mark. */
const BEHIND_MARK = new Set(
  'bulletList orderedList taskList codeBlock heading blockquote image table'.split(' '),
);

/** A list that may follow the first line of its item at once. Any other would be read as more words of that line. */
const TIGHT_LIST = /^(?:[-*]|1[.)]) \S/;

/** Writes a body as Markdown that `readMarkdown` reads as the same blocks. */
export function writeMarkdown(doc: Node): string {
  return writeBlocks(doc.children, '').replace(/^\n+|\n+$/g, '');
}

function writeBlocks(blocks: readonly Node[], emptyLine: string): string {
  let lastList: { type: NodeType; hasOtherMarks: boolean } | null = null;
  const written = blocks.map((block) => {
    if (isListKind(block.type.name)) {
      // Two lists with the same marks would be read as one.
      const hasOtherMarks = block.type === lastList?.type && !lastList.hasOtherMarks;
      lastList = { type: block.type, hasOtherMarks };
      return writeList(block, hasOtherMarks);
    }
    const text = writeBlock(block);
    if (text) lastList = null;
    return text || emptyLine;
  });
  return written.join('\n\n');
}

function writeBlock(block: Node): string {
  const { attrs, type } = block;
  switch (type.name) {
    case 'paragraph':
      return writeLine(block);
    case 'heading':
      return `${'#'.repeat(Number(attrs.level) || 1)} ${writeLine(block, true).replace(/#$/, '\\#')}`.trimEnd();
    case 'blockquote':
      return writeBlocks(block.children, EMPTY_LINE).replace(/^.*/gm, (line) => `> ${line}`.trimEnd());
    case 'codeBlock':
      return writeCode(block.textContent, textOf(attrs.language));
    case 'horizontalRule':
      return '---';
    case 'image':
      return `![${escapeText(textOf(attrs.alt))}](${markdownAddress(textOf(attrs.src))}${markdownTitle(textOf(attrs.title))})`;
    case 'table':
      return writeTable(block);
    default:
      return type.spec.toMarkdown?.(block) ?? writeBlocks(block.children, EMPTY_LINE);
  }
}

function writeList(list: Node, hasOtherMarks: boolean): string {
  const items = list.children.map((item, index) => {
    const { text, indent } = itemMark(list, item, index);
    const mark = hasOtherMarks ? text.replace('-', '*').replace('.', ')') : text;
    return (mark + writeItem(item)).trimEnd().replace(/\n(?=.)/g, `\n${indent}`);
  });
  return items.join('\n');
}

function writeItem({ type, children }: Node): string {
  const [line, ...blocks] = children;
  const isTask = type.name === 'taskItem';
  // Behind a box, a wide or unbreakable blank would make the box plain text.
  const words = isTask
    ? writeLine(line!).replace(/^\s/, (blank) => `&#${blank.charCodeAt(0)};`)
    : writeLine(line!);
  if (blocks.length === 0) return words;

  const rest = writeBlocks(blocks, EMPTY_LINE);
  if (!words && !isTask && BEHIND_MARK.has(blocks[0]!.type.name)) return rest;
  // A line of nothing but a tag would take the list along.
  const isTight = TIGHT_LIST.test(rest) && !words.startsWith('<br');
  return (words || EMPTY_LINE) + (isTight ? '\n' : '\n\n') + rest;
}

function writeCode(code: string, language: string): string {
  const longest = Math.max(2, ...(code.match(/`+/g) ?? []).map((run) => run.length));
  const fence = '`'.repeat(longest + 1);
  return `${fence}${/^[^\s`]*/.exec(language)![0]}\n${code && `${code}\n`}${fence}`;
}

function writeTable(table: Node): string {
  const { width, height, map } = TableMap.get(table);
  // A cell that spans several places is written in the first.
  const isFirst = (pos: number, index: number) => pos !== map[index - 1] && pos !== map[index - width];
  const cells = map.map((pos, index) => (isFirst(pos, index) ? table.nodeAt(pos) : null));
  const rows = Array.from({ length: height }, (_row, index) =>
    cells.slice(index * width, (index + 1) * width),
  );
  const isHeader = (cell: Node | null) => cell?.type.name === 'tableHeader';

  if (width === 0) return '';
  const rule = rows[0]!.map((cell) => {
    const align: unknown = cell?.attrs.align;
    return `${align === 'left' || align === 'center' ? ':' : ''}---${align === 'right' || align === 'center' ? ':' : ''}`;
  });
  const head = rows[0]!.some(isHeader) ? rows.shift()! : rule.map(() => null);
  return [head.map(writeCell), rule, ...rows.map((row) => row.map(writeCell))]
    .map((row) => `| ${row.join(' | ')} |`)
    .join('\n');
}

function writeCell(cell: Node | null): string {
  const lines = cell?.children.map((line) => writeLine(line, true)) ?? [];
  return lines.join('<br>').replaceAll('|', '\\|');
}
