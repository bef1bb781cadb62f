import type { ReadControl } from '../tab-page/page-driver';
import { INTERACTIVE_ROLES, type PageNode, TYPED_ROLES, walk } from './page-node';

const TEXT_ROLES = new Set(['StaticText', 'image']);
/** Chrome takes a table of a single row for a layout. */
const ROW_ROLES = new Set(['row', 'LayoutTableRow', 'listitem', 'article', 'dialog', 'alertdialog']);
/** In a wide table, the name stands far from the button at the end of the row. */
const FIRST_OF_ROW = 5;
/** How many texts before and behind a control count at most. Its row may be half of the page. */
const MOST_AROUND = 20;
const MOST_CHARACTERS = 200;
type KnownBy = ReadControl['knownBy'];

/** A count or a time may change, but a number of four digits, such as 1,200, belongs to what was read. */
const withoutNumbers = (text: string) => text.replace(/(?<!\d,?)\d{1,3}(?!,?\d)/g, '');

/**
 * Notes at each control what tells it apart from all others. Must be called before the secrets of the page are masked,
 * since an act compares the control with the page itself.
 */
export function readControls(roots: readonly PageNode[]): void {
  for (const page of roots.map(textsIn)) {
    const controls = [...page.spans.keys()].filter(({ role }) => INTERACTIVE_ROLES.has(role));
    for (const kind of alike(controls, ({ role, name }) => withoutNumbers(`${role} ${name}`))) {
      const read = kind.map((control, place) => ({ control, row: rowOf(kind, place, page) }));
      const note = (of: typeof read, knownBy: KnownBy) => {
        for (const { control, row } of of)
          control.read = { knownBy, rowId: row.backendNodeId, text: textOf(control, row, knownBy, page) };
      };
      // One person may have two expenses in a list, of which the agent has only read the first.
      note(read, kind.length > 1 ? 'numbers' : 'words');
      for (const same of alike(read, ({ control }) => control.read!.text))
        if (same.length > 1) note(same, 'neighbours');
    }
  }
}

/**
 * Whether a control still is what the agent has read. Many pages reuse their elements when an entry is added or removed,
 * and the button that deleted one order then deletes another.
 */
export function isAsRead({ text, rowId, knownBy }: ReadControl, control: PageNode): boolean {
  let root = control;
  while (root.parent) root = root.parent;
  let row = control;
  while (row.parent && row.backendNodeId !== rowId) row = row.parent;
  return textOf(control, row, knownBy, textsIn(root)) === text;
}

interface Span {
  readonly start: number;
  end: number;
}

interface PageTexts {
  readonly texts: readonly string[];
  /** For each node, the index of its first text and of the first one behind it. */
  readonly spans: ReadonlyMap<PageNode, Span>;
}

function textsIn(root: PageNode): PageTexts {
  const texts: string[] = [];
  const spans = new Map<PageNode, Span>();
  /** What lies in a field, such as its text or its options, does not tell which field it is. */
  const inFields = new Set<PageNode>();
  for (const { node } of walk([root])) {
    const { role, name, parent } = node;
    const start = texts.length;
    if (parent && (inFields.has(parent) || TYPED_ROLES.has(parent.role))) inFields.add(node);
    // Even a control without a name takes up a place.
    else if (INTERACTIVE_ROLES.has(role) || TEXT_ROLES.has(role)) texts.push(name);
    spans.set(node, { start, end: texts.length });
  }
  for (const [{ parent }, { end }] of [...spans].toReversed()) {
    const above = parent && spans.get(parent);
    if (above) above.end = Math.max(above.end, end);
  }
  return { texts, spans };
}

/** The largest element around a control that holds no other one of its kind. */
function rowOf(kind: readonly PageNode[], place: number, { spans }: PageTexts): PageNode {
  const control = kind[place]!;
  // A list may have shrunk to one row, and a dialog may ask something else by now. But a field stays the same, whatever the
  // form says beside it.
  if (kind.length === 1) return control.role === 'button' ? rowAround(control) : control;
  let row = control;
  const before = spans.get(kind[place - 1]!)?.start ?? -1;
  const behind = spans.get(kind[place + 1]!)?.start ?? Infinity;
  const isBetween = ({ start, end }: Span) => start > before && end <= behind;
  while (row.parent && isBetween(spans.get(row.parent)!)) row = row.parent;
  return row;
}

function rowAround(node: PageNode): PageNode {
  let row = node;
  while (row.parent && !ROW_ROLES.has(row.role)) row = row.parent;
  return ROW_ROLES.has(row.role) ? row : node;
}

function textOf(control: PageNode, row: PageNode, knownBy: KnownBy, { texts, spans }: PageTexts): string {
  const at = spans.get(control)!.start;
  const { start, end } = knownBy === 'neighbours' ? { start: 0, end: Infinity } : spans.get(row)!;
  const from = Math.max(at - MOST_AROUND, start);
  const around = texts.slice(from, Math.min(at + MOST_AROUND, end));
  // A row may have a check box in each of its columns.
  const rowStart = spans.get(knownBy === 'neighbours' ? rowAround(row) : row)!.start;
  const firstOfRow = texts.slice(rowStart, Math.min(rowStart + FIRST_OF_ROW, from));
  const parts = [control.role, control.name, ...firstOfRow, ...around];
  const text = parts.map((part) => part.slice(0, MOST_CHARACTERS)).join('\n');
  return knownBy === 'words' ? withoutNumbers(text) : text;
}

/** Groups the items that have the same text, in their order. */
function alike<Item>(items: readonly Item[], textOfItem: (item: Item) => string): Item[][] {
  const groups = new Map<string, Item[]>();
  for (const item of items) {
    const text = textOfItem(item);
    const group = groups.get(text);
    if (group) group.push(item);
    else groups.set(text, [item]);
  }
  return [...groups.values()];
}
