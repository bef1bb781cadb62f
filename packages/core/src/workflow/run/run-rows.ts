import type { RunNodeStatus } from './run-node-status';
import type { RunNodeRow } from './run-record';

/** A node of a run with all its passes. */
export interface RunNodeGroup {
  nodeName: string;
  nodeType: string;
  /** The oldest pass comes first. */
  turns: readonly RunTurn[];
  manyTurns: boolean;
  /** The status of the last pass. */
  status: RunNodeStatus;
  /** The number of output items from all passes. */
  itemCount: number;
  isCarriedOver: boolean;
  /** The position in the run at which the node was first reached. */
  firstOrder: number;
}

export interface RunTurn {
  row: RunNodeRow;
  label: string;
}

/** `number` counts from 1. */
export const turnLabel = (number: number): string => `第 ${number} 次`;

/** The pass with the chosen number, counted from 1. If there is none, the last pass. */
export const shownTurnAt = <Turn>(turns: readonly Turn[], picked: string): Turn | undefined =>
  turns[Number(picked) - 1] ?? turns.at(-1);

/**
 * The nodes in the order in which the run first reached them. If the passes of a node have not changed, its group is
 * the same object as before, so that only changed groups are drawn again.
 */
export const groupRows = (byNode: RowsByNode): RunNodeGroup[] =>
  [...byNode.values()]
    .flatMap((turns) => groupOf(turns) ?? [])
    .toSorted((a, b) => a.firstOrder - b.firstOrder);

const groups = new WeakMap<readonly RunNodeRow[], RunNodeGroup>();

function groupOf(turns: readonly RunNodeRow[]): RunNodeGroup | undefined {
  const [newest, held] = [turns.at(-1), groups.get(turns)];
  if (!newest || held) return held;
  const group: RunNodeGroup = {
    nodeName: newest.node_name,
    nodeType: newest.node_type,
    turns: turns.map((row, at) => ({ row, label: turnLabel(at + 1) })),
    manyTurns: turns.length > 1,
    status: newest.status,
    itemCount: turns.reduce((sum, { output_count: count }) => sum + count, 0),
    isCarriedOver: newest.is_carried_over,
    firstOrder: turns.reduce((first, { run_order: order }) => Math.min(first, order), Infinity),
  };
  groups.set(turns, group);
  return group;
}

/** The passes of each node, the oldest first. */
export type RowsByNode = ReadonlyMap<string, readonly RunNodeRow[]>;

export function rowsByNodeOf(rows: readonly RunNodeRow[]): RowsByNode {
  const byNode = new Map<string, RunNodeRow[]>();
  for (const row of rows) {
    const turns = byNode.get(row.node_name);
    if (turns) turns.push(row);
    else byNode.set(row.node_name, [row]);
  }
  return new Map([...byNode].map(([name, turns]) => [name, inTurn(turns)]));
}

const hasEnded = ({ status }: RunNodeRow) => status !== 'running' && status !== 'waiting';

/**
 * Adds or updates a pass. The lists of other nodes stay the same objects, so that only the card of this node is drawn
 * again. A pass that has ended is not changed back, because events may arrive late.
 */
export function putTurn(byNode: RowsByNode, row: RunNodeRow): RowsByNode {
  const turns = byNode.get(row.node_name) ?? [];
  const held = turns.find(({ id }) => id === row.id);
  if (held && hasEnded(held) && !hasEnded(row)) return byNode;
  const others = turns.filter((each) => each !== held);
  return new Map(byNode).set(row.node_name, inTurn([...others, row]));
}

const inTurn = (turns: readonly RunNodeRow[]) => turns.toSorted((a, b) => a.run_index - b.run_index);
