import type { Graph } from '@dagrejs/dagre';

/** A node of the graph in which the library orders its columns. Long wires have one in every column that they cross. */
interface Ordered {
  rank: number;
  order: number;
}

/**
 * Orders the cards of each column. The library's search for few crossings may turn the branches of a node upside down
 * without any gain. So the order in which its wires leave it stays, unless the search found fewer crossings.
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

/** Two wires between the same columns cross if they leave in one order and arrive in the other. */
function crossingsOf(graph: Graph): number {
  const byColumn = new Map<number, [from: number, to: number][]>();
  for (const { v, w } of graph.edges()) {
    const { rank, order } = orderedNode(graph, v);
    const wires = byColumn.get(rank) ?? [];
    wires.push([order, orderedNode(graph, w).order]);
    byColumn.set(rank, wires);
  }
  let count = 0;
  for (const wires of byColumn.values())
    for (const [at, [from, to]] of wires.entries())
      for (const [otherFrom, otherTo] of wires.slice(at + 1))
        if ((from - otherFrom) * (to - otherTo) < 0) count += 1;
  return count;
}

const orderedNode = (graph: Graph, id: string) => graph.node(id) as Ordered;
