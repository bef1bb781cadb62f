import { INTERACTIVE_ROLES, type PageNode, walk } from './page-node';

/** A row of a table or a list, and the words by which it is known among the others. */
export interface KnownRow {
  readonly backendNodeId: number;
  readonly words: string;
}

const ROW_ROLES = new Set(['row', 'listitem']);
/** Leaves out numbers and clocks, which often change while the row stays the same, and masked texts. */
const TELLS_THE_ROW = /^(?!.*(\d:\d|••••)).*\p{L}/su;

const knownRows = new WeakMap<PageNode, KnownRow | null>();

/** Returns null if the node is in no row, or in one without words of its own. */
export function knownRowOf({ parent }: PageNode): KnownRow | null {
  let row = parent;
  while (row && !ROW_ROLES.has(row.role)) row = row.parent;
  if (!row) return null;
  const known = knownRows.get(row) ?? readRow(row);
  knownRows.set(row, known);
  return known;
}

function readRow(row: PageNode): KnownRow | null {
  const [first] = walk(
    row.children,
    (node) => node.role === 'StaticText' && TELLS_THE_ROW.test(node.name) && !isInControl(node),
  );
  return first && row.backendNodeId !== undefined
    ? { backendNodeId: row.backendNodeId, words: first.node.name }
    : null;
}

/** The text of a button or a field may change when it is used. */
function isInControl({ parent }: PageNode): boolean {
  for (let above = parent; above && !ROW_ROLES.has(above.role); above = above.parent)
    if (INTERACTIVE_ROLES.has(above.role) && above.role !== 'link') return true;
  return false;
}
