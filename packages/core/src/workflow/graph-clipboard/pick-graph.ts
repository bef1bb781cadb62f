import { ownValue } from '../../value/own-value';
import { isConnectionEnd } from '../graph/wires';
import type { OutputLines, OutputsByType, WorkflowGraph } from '../graph/workflow-graph';

/**
 * A graph with only these nodes, the connections between them and their pinned data. Connections to other nodes are
 * left out, because the site refuses a graph with a connection to a missing node.
 */
export function pickGraph(graph: WorkflowGraph, names: Iterable<string>): WorkflowGraph {
  const wanted = new Set(names);
  const nodes = graph.nodes.filter(({ name }) => wanted.has(name));
  const picked = new Set(nodes.map(({ name }) => name));

  const connections = [...picked].flatMap((name) => {
    const outputs = outputsWithin(ownValue(graph.connections, name), picked);
    const hasWire = Object.values(outputs).some((lines) => lines.some((line) => line?.length));
    return hasWire ? [[name, outputs] as const] : [];
  });
  const pins = Object.entries(graph.pinData ?? {}).filter(([name]) => picked.has(name));
  return {
    nodes,
    connections: Object.fromEntries(connections),
    ...(pins.length > 0 && { pinData: Object.fromEntries(pins) }),
  };
}

function outputsWithin(outputs: OutputsByType | undefined, picked: ReadonlySet<string>): OutputsByType {
  const types = Object.entries<unknown>(outputs ?? {}).filter(([, lines]) => Array.isArray(lines));
  return Object.fromEntries(
    types.map(([type, lines]): [string, OutputLines] => [
      type,
      (lines as unknown[]).map((line) =>
        Array.isArray(line)
          ? (line as unknown[]).filter(isConnectionEnd).filter(({ node }) => picked.has(node))
          : [],
      ),
    ]),
  );
}
