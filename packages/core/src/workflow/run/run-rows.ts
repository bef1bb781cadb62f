import type { RunNodeStatus } from './run-node-status';
import type { RunNodeRow } from './run-record';

/** One node of a run with all its passes. */
export interface RunNodeGroup {
  nodeName: string;
  nodeType: string;
  /** Oldest first. */
  turns: readonly RunTurn[];
  manyTurns: boolean;
  /** How the newest pass went. */
  status: RunNodeStatus;
  /** The items that all passes gave out together. */
  itemCount: number;
  isCarriedOver: boolean;
  /** Where the run first reached the node. */
  firstOrder: number;
}

export interface RunTurn {
  row: RunNodeRow;
  label: string;
}

/** `number` counts from 1. */
export const turnLabel = (number: number): string => `第 ${number} 次`;

/** The turn whose number, counted from 1, was picked. Without a pick, or for one that is gone, the newest. */
export const shownTurnAt = <Turn>(turns: readonly Turn[], picked: string): Turn | undefined =>
  turns[Number(picked) - 1] ?? turns.at(-1);

/**
 * The nodes of a run, in the order in which it first reached them. A node whose passes did not change keeps its group,
 * so that an event draws only one of them again.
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

/** The passes of each node, oldest first. */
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

const isOver = ({ status }: RunNodeRow) => status !== 'running' && status !== 'waiting';

/**
 * Writes one pass in. The lists of the other nodes stay the same objects, so that only the card of this node is drawn
 * again. A pass that has ended never goes back, since events may come late.
 */
export function putTurn(byNode: RowsByNode, row: RunNodeRow): RowsByNode {
  const passes = byNode.get(row.node_name) ?? [];
  const held = passes.find(({ id }) => id === row.id);
  if (held && isOver(held) && !isOver(row)) return byNode;
  const others = passes.filter((each) => each !== held);
  return new Map(byNode).set(row.node_name, inTurn([...others, row]));
}

const inTurn = (passes: readonly RunNodeRow[]) => passes.toSorted((a, b) => a.run_index - b.run_index);
