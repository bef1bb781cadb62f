import { INTERACTIVE_ROLES, type PageNode, walk } from './page-node';

/** A row of a table or a list, and the words by which it is known among the others. */
export interface KnownRow {
  readonly backendNodeId: number;
  readonly words: string;
}

/** A long number may be that of an order. A short one often changes while the row stays the same. */
const WORDS = /\p{L}|\d{5}/u;
/** Clocks, seconds, percentages, masked texts, and labels such as "Name:", which every row has. */
const TELLS_NOTHING = /\d:\d|\d ?[秒%]|••••|[:：]$/u;

const isRow = ({ role }: PageNode) => role === 'row' || role === 'listitem';
/** The text of a button or a field may change when it is used. */
const isControl = ({ role }: PageNode) => INTERACTIVE_ROLES.has(role) && role !== 'link';

const knownRows = new WeakMap<PageNode, KnownRow | null>();

/** Returns null if the node is in no row, or in one without words of its own. */
export function knownRowOf(node: PageNode): KnownRow | null {
  const row = closestAbove(node, isRow);
  if (!row) return null;
  if (!knownRows.has(row)) knownRows.set(row, readRow(row));
  return knownRows.get(row) ?? null;
}

function readRow(row: PageNode): KnownRow | null {
  const [first] = walk(
    row.children,
    (node) =>
      node.role === 'StaticText' &&
      // Chrome does not search the frames inside a row for its words.
      node.frameId === row.frameId &&
      WORDS.test(node.name) &&
      !TELLS_NOTHING.test(node.name) &&
      !closestAbove(node, isControl),
  );
  return first && row.backendNodeId !== undefined
    ? { backendNodeId: row.backendNodeId, words: first.node.name }
    : null;
}

function closestAbove({ parent }: PageNode, counts: (node: PageNode) => boolean): PageNode | undefined {
  let above = parent;
  while (above && !counts(above)) above = above.parent;
  return above;
}
