import type { Node, NodeType } from '@tiptap/pm/model';
import { TableMap } from '@tiptap/pm/tables';
import { itemMark } from '../content-editor/clipboard/clipboard-text';
import { isListKind } from '../nodes/lists/list-kinds';
import { textOf } from '../nodes/node-attributes';
import { EMPTY_LINE } from './body-html-rule';
import { markdownAddress, markdownTitle } from './markdown-address';
import { escapeText, writeLine } from './write-line';

/** Blocks that can directly follow the marker of a list item. */
const BEHIND_MARK = new Set(
  'bulletList orderedList taskList codeBlock heading blockquote image table'.split(' '),
);

/** A list that can directly follow the first line of its item. Any other would be read as a part of that line. */
const TIGHT_LIST = /^(?:[-*]|1[.)]) \S/;

/** Converts a body to Markdown, from which `readMarkdown` creates the same blocks. */
export function writeMarkdown(doc: Node): string {
  return writeBlocks(doc.children, '').replace(/^\n+|\n+$/g, '');
}

function writeBlocks(blocks: readonly Node[], emptyLine: string): string {
  let lastList: { type: NodeType; hasOtherMarks: boolean } | null = null;
  const written = blocks.map((block) => {
    if (isListKind(block.type.name)) {
      // Two consecutive lists with the same markers would be read as one.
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
      return writeBlocks(block.children, EMPTY_LINE).replace(/^.*/gm, (line) => (line ? `> ${line}` : '>'));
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
  // After a check box, a wide or non-breaking space would turn the box into text.
  const words = isTask
    ? writeLine(line!).replace(/^\s/, (blank) => `&#${blank.charCodeAt(0)};`)
    : writeLine(line!);
  if (blocks.length === 0) return words;

  const rest = writeBlocks(blocks, EMPTY_LINE);
  if (!words && !isTask && BEHIND_MARK.has(blocks[0]!.type.name)) return rest;
  // A line that only has a tag would include the following list.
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
  // The text of a merged cell is written in the first of its places.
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
