/*
 * Checks small graphs against exact positions and larger generated ones against rules such as no
 * overlap. Many graphs are written as short strings, which graphOf turns into nodes and
 * connections for layoutGraph. Clearing the way for a connection and choosing to do without the
 * slow search are also tested by direct calls, since positions alone would not show them.
 */
import { expect, it } from 'vitest';
import { connectionsOf } from '../graph/graph-connections';
import { STICKY_NOTE, type GraphNode, type WorkflowGraph } from '../graph/workflow-graph';
import { CARD, footprintOf, ONE_HANDLE_EACH, sizingOf, usedHandles } from './card-sizing';
import { clearOne, countCardsInBands } from './clear-bands';
import { layoutGraph } from './graph-layout';
import { connectionsAmong } from './connections-among';
import { placingConnections } from './placing-connections';

const node = (name: string, position: GraphNode['position'] = [0, 0], type = 'code'): GraphNode => ({
  id: name,
  name,
  type,
  position,
});

/** Makes a graph from connections such as "A>B", or "A1>B2" for other outputs and inputs than the first. */
function graphOf(nodes: readonly GraphNode[], ...written: string[]): WorkflowGraph {
  const connections: Record<string, Record<string, { node: string; type: string; index: number }[][]>> = {};
  for (const connection of written) {
    // The digits are optional, so a name must not contain any. "I1>B" gives an empty input, and
    // Number('') is 0, so it leads from the second output to the first input.
    const [, from = '', out = '', to = '', into = ''] = /^(\D+)(\d*)>(\D+)(\d*)$/.exec(connection) ?? [];
    const outputs = ((connections[from] ??= {}).main ??= []);
    // Outputs before the used one must exist too. For "I1>B" on a new node, the list becomes [[],
    // [B]].
    while (outputs.length <= Number(out)) outputs.push([]);
    outputs[Number(out)]?.push({ node: to, type: 'main', index: Number(into) });
  }
  return { nodes, connections };
}

const placesOf = ({ nodes }: WorkflowGraph) =>
  Object.fromEntries(nodes.map(({ name, position }) => [name, position]));

it('places a chain from left to right on the grid, without moving the top left corner of the whole chain', () => {
  // The old corner takes x 70 from C and y 41 from A. On the grid it becomes 64 and 48, and each
  // further column is 224 to the right.
  const graph = graphOf([node('C', [70, 300]), node('A', [500, 41]), node('B', [90, 90])], 'A>B', 'B>C');
  const tidy = layoutGraph(graph);
  const { A, B, C } = placesOf(tidy);
  expect(A).toEqual([64, 48]);
  expect(B).toEqual([64 + 224, 48]);
  expect(C).toEqual([64 + 448, 48]);
  expect(tidy.connections).toBe(graph.connections);
  // Arranging a tidy graph again must change nothing, or the cards would drift with each use.
  expect(layoutGraph(tidy)).toEqual(tidy);
});

it('keeps the branches of a node in the order of its outputs', () => {
  const names = ['T', 'I', 'A', 'B', 'M'];
  const graph = (...connections: string[]) =>
    graphOf(
      names.map((name) => node(name)),
      ...connections,
    );
  const countsOf = (name: string) => ({ inputs: name === 'M' ? 2 : 1, outputs: name === 'I' ? 2 : 1 });
  const tops = (laidOut: WorkflowGraph) => laidOut.nodes.map(({ position }) => position[1]);

  const both = tops(layoutGraph(graph('T>I', 'I>A', 'I1>B', 'A>M', 'B>M1'), [], undefined, countsOf));
  expect(both[2]).toBeLessThan(both[3]!);
  expect(both[0]).toBe(both[4]);
  // The first output of I leads to A, and the second one directly to M. The second must pass below A, so A is placed
  // higher than I.
  const one = tops(
    layoutGraph(graph('T>I', 'I>A', 'I1>M1', 'A>M'), ['T', 'I', 'A', 'M'], undefined, countsOf),
  );
  expect(one[2]).toBeLessThan(one[1]!);
});

it('moves only the selected nodes, and no notes', () => {
  const note = node('說明', [3, 3], STICKY_NOTE);
  const graph = graphOf([node('A', [5, 5]), node('B', [7, 7]), node('C', [9, 9]), note], 'A>B', 'B>C');
  const tidy = layoutGraph(graph, ['B', 'C', '說明']);
  expect(tidy.nodes[0]).toBe(graph.nodes[0]);
  expect(tidy.nodes[3]).toBe(note);
  expect(placesOf(tidy)).toMatchObject({ B: [0, 0], C: [224, 0] });
  // If the selection holds no card to arrange, the result must be the same graph object and not
  // just an equal copy.
  for (const nothing of [['不存在'], ['說明']]) expect(layoutGraph(graph, nothing)).toBe(graph);
  expect(layoutGraph({ nodes: [] })).toEqual({ nodes: [] });
});

it('moves cards out of the way of connections that cross several columns', () => {
  const names = ['A', 'B', 'C'];
  const [connection] = [{ from: 'A', to: 'C', fromOutput: 0, toInput: 0 }];
  const sizes = new Map(
    names.map((name) => [name, sizingOf(name, CARD, ONE_HANDLE_EACH, usedHandles([connection]))]),
  );
  const layout = new Map(names.map((name, at) => [name, { x: at * 200, y: 0 }]));
  // The connection is at 48, with a margin of 8 on each side.
  const cornersWith = (top: number) =>
    new Map<string, readonly [number, number]>([
      ['A', [0, 0]],
      ['B', [200, top]],
      ['C', [400, 0]],
    ]);
  const { height } = footprintOf(CARD);
  // The band goes from 40 to 56. A card with its middle exactly at 48 moves up by 80, and one that
  // is 1 lower moves down by 80. The last two only touch the band, with their top at 56 or their
  // bottom at 40, and stay.
  const cases: [top: number, cleared: number][] = [
    [48 - height / 2, 48 - height / 2 - 80],
    [48 - height / 2 + 1, 48 - height / 2 + 1 + 80],
    [56, 56],
    [40 - height, 40 - height],
  ];
  for (const [top, cleared] of cases) {
    const corners = cornersWith(top);
    clearOne(connection, layout, names, sizes, corners);
    expect(corners.get('B')).toEqual([200, cleared]);
    expect(countCardsInBands([connection], layout, names, sizes, corners)).toBe(0);
  }
});

it('never lets cards overlap, nor places them too far apart', () => {
  // A fixed sequence of pseudo-random numbers, so that each run uses the same graphs.
  let seed = 7;
  // The first seed is 7 * 48271 = 337897, so random(24) gives 1 and the first graph has 2 + 1 = 3
  // cards.
  const random = (below: number) => {
    seed = (seed * 48271) % 2147483647;
    return seed % below;
  };
  const countsOf = (name: string) => ({ inputs: 1 + (name.length % 3), outputs: 1 + (name.length % 4) });
  for (let round = 0; round < 30; round += 1) {
    // The names differ only in length, because graphOf would read digits as an output or input.
    // The length also decides the number of handles in countsOf.
    const names = Array.from({ length: 2 + random(24) }, (_, at) => 'x'.repeat(at + 1));
    const name = () => names[random(names.length)] ?? 'x';
    const connections = Array.from(
      { length: random(40) },
      () => `${name()}${random(4)}>${name()}${random(3)}`,
    );
    const graph = graphOf(
      names.map((each) => node(each, [random(900), random(900)])),
      ...connections,
    );
    const { nodes } = layoutGraph(graph, [], undefined, countsOf);
    const { width, height } = footprintOf(CARD);
    const lowest = Math.max(...nodes.map(({ position: [, y] }) => y));
    expect(lowest).toBeLessThan(2000 + names.length * 2 * height);
    for (const [at, { position: one }] of nodes.entries())
      for (const { position: other } of nodes.slice(at + 1))
        expect(Math.abs(one[0] - other[0]) >= width || Math.abs(one[1] - other[1]) >= height).toBe(true);
  }
});

// Each case exceeds a different limit of placingConnections. The first has 390 connections, fewer
// than the 400 allowed, so the columns they cross must add up to more than 300. The second has 500
// connections from the first 100 cards to the last 100. None of them crosses a column, so their
// number alone decides.
it.each([
  ['cross many columns', 390, (at: number) => [(at * 7) % 200, (at * 31 + 5) % 200]],
  ['are very many', 500, (at: number) => [at % 100, 100 + ((at * 31) % 100)]],
])(
  'gives each of 200 cards its own position, without the slow search if the connections %s',
  (_why, count, endsOf) => {
    const names = Array.from({ length: 200 }, (_, at) => String.fromCodePoint(0x4e00 + at));
    const connections = Array.from({ length: count }, (_, at) =>
      endsOf(at)
        .map((end) => names[end])
        .join('>'),
    );
    const graph = graphOf(
      names.map((name) => node(name)),
      ...connections,
    );
    const { nodes } = layoutGraph(graph);
    expect(new Set(nodes.map(({ position }) => position.join(','))).size).toBe(200);
    expect(placingConnections(connectionsAmong(graph, new Set(names)), names).needsSearch).toBe(false);
  },
);

it('supports any names, loops and connections to missing nodes', () => {
  // The graph is parsed from text because JSON.parse makes "__proto__" an ordinary key, while in
  // an object literal it would set the prototype.
  const text = `{
    "nodes": [{"name": "__proto__", "type": "a"}, {"name": "constructor", "type": "a", "position": [0, 0]}],
    "connections": {
      "__proto__": {"main": [[{"node": "constructor"}, {"node": "__proto__", "index": 0}]]},
      "constructor": {"ai": [null, [{"node": "__proto__", "index": 2}, {"node": "不存在"}]]},
      "不存在": {"main": [[{"node": "constructor", "index": 0}]]}
    }
  }`;
  const tidy = layoutGraph(JSON.parse(text) as WorkflowGraph);
  expect(tidy.nodes.map(({ position }) => position)).toEqual([
    [0, 0],
    [224, 0],
  ]);
  // Two connections start at "__proto__", two at "constructor" and one at the missing node. Those
  // with a missing end do not affect the positions, but they must stay in the graph.
  expect(connectionsOf(tidy)).toHaveLength(5);
});
