import { isPlainRecord } from '../../value/is-plain-record';
import { positionOf } from '../graph/node-position';
import { endIndexOf } from '../graph/read-graph';
import { isConnectionEnd } from '../graph/wires';
import type { Connections, GraphNode, WorkflowGraph } from '../graph/workflow-graph';

/**
 * Drops what an import would refuse: wires to nowhere, and cards without a place get the one at which they are drawn.
 * A workflow that was written by hand may hold both, and nobody sees them on the canvas.
 */
export function importableGraph(graph: WorkflowGraph): WorkflowGraph {
  const names = new Set(graph.nodes.map(({ name }) => name));
  const leadsToNode = (end: unknown) =>
    isConnectionEnd(end) && names.has(end.node) && (endIndexOf(end.index) ?? -1) >= 0;
  const linesIn = (lines: unknown[]) =>
    lines.map((line) => (Array.isArray(line) ? line.filter(leadsToNode) : null));

  const connections = Object.entries<unknown>(graph.connections ?? {}).flatMap(([from, byType]) => {
    if (!names.has(from) || !isPlainRecord(byType)) return [];
    const types = Object.entries(byType).flatMap(([type, lines]) =>
      Array.isArray(lines) ? [[type, linesIn(lines)] as const] : [],
    );
    return [[from, Object.fromEntries(types)] as const];
  });
  return {
    ...graph,
    nodes: graph.nodes.map(placed),
    connections: Object.fromEntries(connections) as Connections,
  };
}

function placed(node: GraphNode): GraphNode {
  const { x, y } = positionOf(node);
  return { ...node, position: [x, y] };
}
