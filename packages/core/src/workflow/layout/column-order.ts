import type { Graph } from '@dagrejs/dagre';

/** A node in the library's internal graph. A long connection has an additional node in each column that it crosses. */
interface Ordered {
  rank: number;
  order: number;
}

/**
 * Sorts the cards of each column. The library's search for few crossings may reverse the branches of a node for no
 * reason. So the order of the outputs is kept, unless the search finds fewer crossings.
 */
export function orderColumns(
  graph: Graph,
  search: (graph: Graph, options: { disableOptimalOrderHeuristic?: boolean }) => void,
): void {
  search(graph, { disableOptimalOrderHeuristic: true });
  const orders = graph.nodes().map((id) => [id, orderedNode(graph, id).order] as const);
  const crossings = crossingsOf(graph);

  search(graph, {});
  if (crossingsOf(graph) < crossings) return;
  for (const [id, order] of orders) orderedNode(graph, id).order = order;
}

/** Two connections between the same columns cross if their order is reversed. */
function crossingsOf(graph: Graph): number {
  const byColumn = new Map<number, [from: number, to: number][]>();
  for (const { v, w } of graph.edges()) {
    const { rank, order } = orderedNode(graph, v);
    const connections = byColumn.get(rank) ?? [];
    connections.push([order, orderedNode(graph, w).order]);
    byColumn.set(rank, connections);
  }
  let count = 0;
  for (const connections of byColumn.values())
    for (const [at, [from, to]] of connections.entries())
      for (const [otherFrom, otherTo] of connections.slice(at + 1))
        if ((from - otherFrom) * (to - otherTo) < 0) count += 1;
  return count;
}

const orderedNode = (graph: Graph, id: string) => graph.node(id) as Ordered;
