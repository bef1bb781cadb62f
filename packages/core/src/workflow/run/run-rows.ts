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
    .flatMap((passes) => groupOf(passes) ?? [])
    .toSorted((a, b) => a.firstOrder - b.firstOrder);

const groups = new WeakMap<readonly RunNodeRow[], RunNodeGroup>();

function groupOf(passes: readonly RunNodeRow[]): RunNodeGroup | undefined {
  const [newest, held] = [passes.at(-1), groups.get(passes)];
  if (!newest || held) return held;
  const group: RunNodeGroup = {
    nodeName: newest.node_name,
    nodeType: newest.node_type,
    turns: passes.map((row, at) => ({ row, label: turnLabel(at + 1) })),
    manyTurns: passes.length > 1,
    status: newest.status,
    itemCount: passes.reduce((sum, { output_count: count }) => sum + count, 0),
    isCarriedOver: newest.is_carried_over,
    firstOrder: passes.reduce((first, { run_order: order }) => Math.min(first, order), Infinity),
  };
  groups.set(passes, group);
  return group;
}

/** The passes of each node, the oldest first. */
export type RowsByNode = ReadonlyMap<string, readonly RunNodeRow[]>;

export function rowsByNodeOf(rows: readonly RunNodeRow[]): RowsByNode {
  const byNode = new Map<string, RunNodeRow[]>();
  for (const row of rows) {
    const passes = byNode.get(row.node_name);
    if (passes) passes.push(row);
    else byNode.set(row.node_name, [row]);
  }
  return new Map([...byNode].map(([name, passes]) => [name, inTurn(passes)]));
}

const hasEnded = ({ status }: RunNodeRow) => status !== 'running' && status !== 'waiting';

/**
 * Adds or updates a pass. The lists of other nodes stay the same objects, so that only the card of this node is drawn
 * again. A pass that has ended is not changed back, because events may arrive late.
 */
export function putTurn(byNode: RowsByNode, row: RunNodeRow): RowsByNode {
  const passes = byNode.get(row.node_name) ?? [];
  const held = passes.find(({ id }) => id === row.id);
  if (held && hasEnded(held) && !hasEnded(row)) return byNode;
  const others = passes.filter((each) => each !== held);
  return new Map(byNode).set(row.node_name, inTurn([...others, row]));
}

const inTurn = (passes: readonly RunNodeRow[]) => passes.toSorted((a, b) => a.run_index - b.run_index);
