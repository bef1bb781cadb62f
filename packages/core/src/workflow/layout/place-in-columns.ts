import { Graph, layout } from '@dagrejs/dagre';
import type { Point } from '../graph/canvas-view';
import type { NodeConnection } from '../graph/graph-connections';
import { COLUMN_GAP, ROW_GAP, type CardSizing } from './card-sizing';
import { orderColumns } from './column-order';
import { placingConnections } from './placing-connections';

/** The centre of each card's area. Cards of one column have the same x. */
export type Layout = ReadonlyMap<string, Point>;

export function placeInColumns(
  connections: readonly NodeConnection[],
  sizes: ReadonlyMap<string, CardSizing>,
): Layout {
  const { placing, needsSearch } = placingConnections(connections, sizes.keys());
  const graph = new Graph({ multigraph: true });
  graph.setGraph({
    rankdir: 'LR',
    ranker: needsSearch ? 'network-simplex' : 'tight-tree',
    ranksep: COLUMN_GAP,
    nodesep: ROW_GAP,
    edgesep: ROW_GAP,
  });

  // The library stores its nodes in plain objects, which cannot have a key "__proto__".
  const ids = new Map([...sizes.keys()].map((name, at) => [name, `node-${at}`]));
  for (const [name, { room }] of sizes) graph.setNode(ids.get(name)!, { ...room });
  for (const [at, { from, to }] of placing.entries())
    graph.setEdge(ids.get(from)!, ids.get(to)!, { labelpos: 'c' }, `connection-${at}`);
  layout(graph, { customOrder: orderColumns });

  return new Map(
    [...ids].map(([name, id]) => {
      const { x, y } = graph.node(id) as Point;
      return [name, { x, y }];
    }),
  );
}
