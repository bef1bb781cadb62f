import { ownValue } from '../../value/own-value';
import { isConnectionEnd } from '../graph/graph-connections';
import type { EndsByOutput, OutputsByType, WorkflowGraph } from '../graph/workflow-graph';

/**
 * A graph with only these nodes, the connections between them and their pinned data. Connections to other nodes are
 * left out, because the site refuses a graph with a connection to a missing node.
 */
export function pickGraph(graph: WorkflowGraph, names: Iterable<string>): WorkflowGraph {
  const wanted = new Set(names);
  const nodes = graph.nodes.filter(({ name }) => wanted.has(name));
  const picked = new Set(nodes.map(({ name }) => name));

  const connections = [...picked].flatMap((name) => {
    const byType = outputsWithin(ownValue(graph.connections, name), picked);
    const hasConnection = Object.values(byType).some((outputs) => outputs.some((ends) => ends?.length));
    return hasConnection ? [[name, byType] as const] : [];
  });
  const pins = Object.entries(graph.pinData ?? {}).filter(([name]) => picked.has(name));
  return {
    nodes,
    connections: Object.fromEntries(connections),
    ...(pins.length > 0 && { pinData: Object.fromEntries(pins) }),
  };
}

function outputsWithin(byType: OutputsByType | undefined, picked: ReadonlySet<string>): OutputsByType {
  const types = Object.entries<unknown>(byType ?? {}).filter(([, outputs]) => Array.isArray(outputs));
  return Object.fromEntries(
    types.map(([type, outputs]): [string, EndsByOutput] => [
      type,
      (outputs as unknown[]).map((ends) =>
        Array.isArray(ends)
          ? (ends as unknown[]).filter(isConnectionEnd).filter(({ node }) => picked.has(node))
          : [],
      ),
    ]),
  );
}
