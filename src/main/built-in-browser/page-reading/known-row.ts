import { INTERACTIVE_ROLES, type PageNode, walk } from './page-node';

/** A row of a table or a list, and the words by which it is known among the others. */
export interface KnownRow {
  readonly backendNodeId: number;
  readonly words: string;
}

/**
 * Leaves out masked texts, and what often changes while the row stays the same: clocks, seconds, percentages and short
 * numbers. A long number may be that of an order.
 */
const TELLS_THE_ROW = /^(?!.*(\d:\d|\d ?[秒%]|••••)).*(\p{L}|\d{5})/su;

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
      TELLS_THE_ROW.test(node.name) &&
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
