import { isPlainRecord } from '../../value/is-plain-record';
import { positionOf } from '../graph/node-position';
import { endIndexOf } from '../graph/read-graph';
import { isConnectionEnd } from '../graph/wires';
import type { Connections, GraphNode, WorkflowGraph } from '../graph/workflow-graph';

/**
 * Removes connections to missing nodes, and adds missing positions, because an import would refuse them. A workflow
 * that was written by hand may have both, although the canvas does not show it.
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
