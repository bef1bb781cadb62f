import { moveNodes } from '../graph/graph-edits';
import { positionOf } from '../graph/node-position';
import { STICKY_NOTE, type WorkflowGraph } from '../graph/workflow-graph';
import { clearBands } from './clear-bands';
import {
  CARD,
  ONE_HANDLE_EACH,
  sizingOf,
  topLeftOf,
  usedHandles,
  type CardSize,
  type Corners,
  type HandleCounts,
} from './card-sizing';
import { connectionsAmong } from './connections-among';
import { placeInColumns } from './place-in-columns';

/**
 * The action 「整理排版」. Arranges nodes from left to right and changes only their positions. If none are selected, it
 * arranges all of them. The top left corner of the whole group stays in its place.
 */
export function layoutGraph(
  graph: WorkflowGraph,
  picked: readonly string[] = [],
  sizeOf: (name: string) => CardSize = () => CARD,
  countsOf: (name: string) => HandleCounts = () => ONE_HANDLE_EACH,
): WorkflowGraph {
  const moving = tidyGroup(graph, picked);
  if (moving.length === 0) return graph;

  const connections = connectionsAmong(graph, new Set(moving));
  const handles = usedHandles(connections);
  const sizes = new Map(moving.map((name) => [name, sizingOf(name, sizeOf(name), countsOf(name), handles)]));
  const layout = placeInColumns(connections, sizes);
  const corners: Corners = new Map(
    [...layout].map(([name, centre]) => [name, topLeftOf(centre, sizes.get(name)!)]),
  );
  clearBands(connections, layout, moving, sizes, corners);

  const [dx, dy] = offsetToOldCorner(graph, moving, corners);
  return moveNodes(
    graph,
    [...corners].map(([name, [x, y]]) => ({ name, position: [x + dx, y + dy] })),
  );
}

/**
 * The nodes to arrange. Sticky notes are left out, because they have no connections and belong beside certain nodes. If
 * only notes are selected, nothing is moved.
 */
function tidyGroup({ nodes }: WorkflowGraph, picked: readonly string[]): string[] {
  const isPicked = new Set(picked);
  return nodes
    .filter(({ name, type }) => type !== STICKY_NOTE && (picked.length === 0 || isPicked.has(name)))
    .map(({ name }) => name);
}

/** The distance by which the group must be moved to have its old top left corner. */
function offsetToOldCorner(
  { nodes }: WorkflowGraph,
  moving: readonly string[],
  corners: Corners,
): [dx: number, dy: number] {
  if (corners.size === 0) return [0, 0];
  const isMoving = new Set(moving);
  const before = nodes.filter(({ name }) => isMoving.has(name)).map(positionOf);
  const after = [...corners.values()];
  return [
    Math.min(...before.map(({ x }) => x)) - Math.min(...after.map(([x]) => x)),
    Math.min(...before.map(({ y }) => y)) - Math.min(...after.map(([, y]) => y)),
  ];
}
