import type { Fragment, Node, ResolvedPos, Slice } from '@tiptap/pm/model';
import { ITEMS, LISTS } from '../../nodes/lists/list-kinds';

/** A line that only has a list marker. */
const MARK_ONLY = /^\s*(?:[-*+](?:\s*\[[ xX]\])?|\d+[.)])\s*$/;

export interface ItemMark {
  /** The text before the item's first line. */
  text: string;
  /** The text before its other lines, so that they are aligned with the first one. */
  indent: string;
}

/**
 * Returns the plain text of a copy. Each line becomes one line, without blank lines between blocks. Only lists keep
 * their markers, in the form of Markdown, so that a list that is copied and pasted back is the same list again.
 */
export function sliceToPlainText(slice: Slice, from: ResolvedPos | null = null): string {
  let { content, openStart, openEnd } = slice;
  // If only text inside one item is selected, it is copied without the list marker.
  while (openStart > 0 && openEnd > 0 && content.childCount === 1 && isAround(content.child(0))) {
    content = content.child(0).content;
    openStart -= 1;
    openEnd -= 1;
  }
  const firstDepth = slice.openStart - openStart + 1;
  const skipped = openStart > 0 ? itemsBefore(content.firstChild, from, firstDepth) : 0;

  const lines = createLineWriter();
  writeNodes(lines, content, '', skipped);
  return trimCutItems(lines.text(), openStart > 0, openEnd > 0);
}

export function itemMark(list: Node, item: Node, index: number): ItemMark {
  if (list.type.name === 'taskList')
    return { text: item.attrs.checked === true ? '- [x] ' : '- [ ] ', indent: '  ' };
  if (list.type.name !== 'orderedList') return { text: '- ', indent: '  ' };
  const start: unknown = list.attrs.start;
  const text = `${(typeof start === 'number' ? start : 1) + index}. `;
  return { text, indent: ' '.repeat(text.length) };
}

function isAround({ type, childCount }: Node): boolean {
  return ITEMS.includes(type.name) || (LISTS.includes(type.name) && childCount === 1);
}

/** Returns how many items of a numbered list are before the selection, so that the copy has the same numbers. */
function itemsBefore(list: Node | null, from: ResolvedPos | null, depth: number): number {
  if (list?.type.name !== 'orderedList' || !from || from.depth < depth) return 0;
  const whole = from.node(depth);
  const index = from.index(depth);
  const isSameList = whole.type === list.type && whole.attrs.start === list.attrs.start;
  return isSameList && index + list.childCount <= whole.childCount ? index : 0;
}

function writeNodes(lines: LineWriter, nodes: Fragment, indent: string, skipped = 0): void {
  nodes.forEach((node, _offset, index) => {
    const ownText: string | undefined = node.text ?? node.type.spec.toText?.({ node });
    if (node.isTextblock || (node.isBlock && ownText !== undefined)) lines.open(indent);

    if (ownText !== undefined) lines.write(ownText, indent);
    else if (LISTS.includes(node.type.name)) writeList(lines, node, indent, index === 0 ? skipped : 0);
    else writeNodes(lines, node.content, indent);
  });
}

function writeList(lines: LineWriter, list: Node, indent: string, skipped: number): void {
  list.forEach((item, _offset, index) => {
    const mark = itemMark(list, item, skipped + index);
    lines.markNext(mark.text, indent);
    writeNodes(lines, item.content, indent + mark.indent);
    if (lines.holdsMark()) lines.open(indent);
  });
}

type LineWriter = ReturnType<typeof createLineWriter>;

function createLineWriter() {
  const lines: { opener: string; words: string }[] = [];
  let pendingMark: string | null = null;

  function open(indent: string): void {
    lines.push({ opener: pendingMark ?? indent, words: '' });
    pendingMark = null;
  }

  return {
    open,
    write(words: string, indent: string): void {
      words.split('\n').forEach((part, index) => {
        if (index > 0 || lines.length === 0) open(indent);
        lines.at(-1)!.words += part;
      });
    },
    /** If an item begins with a list, its first line has both markers. */
    markNext(mark: string, indent: string): void {
      pendingMark = (pendingMark ?? indent) + mark;
    },
    holdsMark: () => pendingMark !== null,
    text: () => lines.map(({ opener, words }) => (words ? opener + words : opener.trimEnd())).join('\n'),
  };
}

/** If a selection only touches the edge of an item, it contains that item as an empty one, which is removed here. */
function trimCutItems(text: string, isOpenAtStart: boolean, isOpenAtEnd: boolean): string {
  const lines = text.split('\n');
  if (isOpenAtStart && lines.length > 1 && MARK_ONLY.test(lines[0]!)) lines.shift();
  if (isOpenAtEnd && lines.length > 1 && MARK_ONLY.test(lines.at(-1)!)) lines.pop();
  return lines.join('\n');
}
