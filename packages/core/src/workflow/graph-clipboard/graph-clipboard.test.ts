/*
 * Checks the path of copied nodes: a text or value becomes a checked graph, a selection is cut out
 * of it, and that piece is merged into a graph under free names. The refusals compare whole
 * messages, so rewording one in the checker breaks a row here. Several cases share one small chain
 * of nodes and compare results with it, so it must stay unchanged.
 */
import { expect, it } from 'vitest';
import { connectionsOf } from '../graph/graph-connections';
import type { GraphNode, WorkflowGraph } from '../graph/workflow-graph';
import { checkGraphText, checkGraphValue } from './check-graph';
import { mergeGraph } from './merge-graph';
import { pickGraph } from './pick-graph';

const node = (name: string, position: GraphNode['position'] = [0, 0]): GraphNode => ({
  id: `id-${name}`,
  name,
  type: 'code',
  position,
});
/**
 * `index` takes any value, so that the refusals can pass a text or a negative number where the
 * type wants a number.
 */
const end = (name: string, index: unknown = 0) => ({ node: name, type: 'main', index: index as number });
const joined = (graph: WorkflowGraph) =>
  connectionsOf(graph).map(({ from, end: to }) => `${from} > ${to.node}`);

/**
 * B leads to C from output 1, because its output 0 is null. The top left corner of B and C
 * together is (200, 20), where neither node lies.
 */
const chain: WorkflowGraph = {
  nodes: [node('A'), node('B', [200, 50]), node('C', [300, 20])],
  connections: { A: { main: [[end('B')]] }, B: { main: [null, [end('C')]] } },
  pinData: { B: [{ json: { id: 1 } }], A: [] },
};

const nested = (depth: number) => JSON.parse('['.repeat(depth) + ']'.repeat(depth)) as unknown;
const connected = (connections: unknown) => ({ nodes: [node('寄信')], connections });

// Some rows break two rules and so fix the order of the checks. The 501 entries are not nodes
// either, but the count is checked first. The node without a name also has an empty type.
// "constructor" must count as missing, though a lookup in a plain object would find it.
it.each<[string, unknown, string]>([
  ['a list', [], '這不是一個工作流，最外層要是一個物件。'],
  ['no nodes', { name: 'x' }, '這個檔案沒有 nodes，看起來不是工作流。'],
  [
    'too many connections',
    { nodes: [node('A')], connections: { A: { main: [Array(5001).fill({ node: 'A', index: 0 })] } } },
    '連線太多了，一個工作流最多 5000 條。',
  ],
  ['too many nodes', { nodes: Array(501).fill(1) }, '節點太多了，一個工作流最多 500 個。'],
  ['a node that is text', { nodes: ['x'] }, '這個檔案裡有一個節點不是物件。'],
  [
    'a node without a name',
    { nodes: [{ ...node(''), type: '' }] },
    '這個檔案裡有沒有名稱的節點。每個節點都要有名稱，連線才找得到它。',
  ],
  ['no type', { nodes: [{ ...node('寄信'), type: 3 }] }, '節點「寄信」沒有型別（type）。'],
  [
    'a position with three numbers',
    { nodes: [{ ...node('寄信'), position: [1, 2, 3] }] },
    '節點「寄信」沒有位置（position）。',
  ],
  ['an infinite position', { nodes: [node('寄信', [Infinity, 0])] }, '節點「寄信」沒有位置（position）。'],
  [
    'parameters that are a text',
    { nodes: [{ ...node('寄信'), parameters: 'x' }] },
    '節點「寄信」的設定（parameters）壞了。',
  ],
  [
    'one name twice',
    { nodes: [node('寄信'), node('寄信')] },
    '節點名稱「寄信」重複了，每個節點的名稱要不一樣。',
  ],
  ['connections that are a text', connected('x'), '這個檔案的 connections 壞了，它要是一個物件。'],
  [
    'a connection from nowhere',
    connected({ 舊節點: {} }),
    '有一條連線是從「舊節點」出來的，但檔案裡沒有這個節點。',
  ],
  [
    'a connection to nowhere',
    connected({ 寄信: { main: [[end('constructor')]] } }),
    '有一條連線指向「constructor」，但檔案裡沒有這個節點。',
  ],
  ['outputs that are an object', connected({ 寄信: { main: {} } }), '節點「寄信」的連線壞了。'],
  [
    'an index that is not a number',
    connected({ 寄信: { main: [[end('寄信', 'a')]] } }),
    '節點「寄信」的連線壞了。',
  ],
  ['a negative index', connected({ 寄信: { main: [[end('寄信', -1)]] } }), '節點「寄信」的連線壞了。'],
  [
    'data that is nested too deeply',
    { nodes: [{ ...node('寄信'), parameters: nested(5000) }] },
    '這個檔案的資料包了太多層，放不進工作流。',
  ],
])('refuses %s with a message', (_what, value, reason) => {
  expect(checkGraphValue(value)).toEqual({ ok: false, reason });
});

it('accepts everything that can be shown, and keeps all keys of a node', () => {
  const file = {
    name: '週報',
    settings: {},
    nodes: [{ ...node('A'), color: 3 }, node('B')],
    connections: { A: { main: [null, [{ node: 'B', type: 'main', label: 'x' }, end('B', '1')]] } },
  };
  // The graph has no `settings`, because only nodes, connections and pinned data are taken over.
  // An end without an index gets 0, and the text '1' becomes 1.
  expect(checkGraphText(JSON.stringify(file))).toEqual({
    ok: true,
    name: '週報',
    graph: {
      nodes: file.nodes,
      connections: { A: { main: [null, [{ ...end('B'), label: 'x' }, end('B', 1)]] } },
    },
  });
  expect(checkGraphText('{"nodes": [')).toMatchObject({ ok: false });
  // Sites may write an empty record as an empty list.
  for (const connections of [[], { A: [] }])
    expect(checkGraphValue({ nodes: [node('A')], connections })).toMatchObject({
      graph: { connections: {} },
    });
});

it('copies the connections between the selected nodes, and no others', () => {
  // The order of the names does not matter: nodes keep the order of the graph, so B comes before
  // C. The null at output 0 becomes an empty list, which keeps C at output 1.
  const picked = pickGraph({ ...chain, ...{ meta: 1 } }, ['C', 'B', '不存在']);
  expect(picked).toEqual({
    nodes: [chain.nodes[1], chain.nodes[2]],
    connections: { B: { main: [[], [end('C')]] } },
    pinData: { B: [{ json: { id: 1 } }] },
  });
  expect(pickGraph(chain, ['C'])).toEqual({ nodes: [chain.nodes[2]], connections: {} });
});

it('pasted nodes get new names, ids and positions, and are not connected to others', () => {
  const { graph, added } = mergeGraph(chain, pickGraph(chain, ['B', 'C']), [100, 100]);
  expect(added).toEqual(['B 2', 'C 2']);
  expect(joined(graph)).toEqual(['A > B', 'B > C', 'B 2 > C 2']);
  // The corner (200, 20) moves to (100, 100). B lands at (100, 130), which snaps to (96, 128). C
  // lands at (200, 100), and 200 is halfway between 192 and 208, so it goes up.
  expect(graph.nodes.slice(3).map(({ position }) => position)).toEqual([
    [96, 128],
    [208, 96],
  ]);
  expect(new Set(graph.nodes.map(({ id }) => id)).size).toBe(5);
  expect(graph.pinData).toEqual({ ...chain.pinData, 'B 2': [{ json: { id: 1 } }] });
  expect(mergeGraph(chain, { nodes: [] }, [0, 0]).graph).toBe(chain);
});

it('references to a copied node within the copies are changed to its new name', () => {
  const text = "={{ $('甲').item.json.a + $('甲 2').item.json.a + $('丙').item.json.a }}";
  const reader = { ...node('乙'), parameters: { text, code: "$('甲')", words: "$('甲')" } };
  const copied = { nodes: [node('甲'), node('甲 2'), reader] };
  // References outside `{{ }}` are only changed in fields that hold code.
  const codeFieldsOf = () => ['code'];
  // 甲 becomes 甲 2, and the copied 甲 2 becomes 甲 3. Replacing 甲 first would turn both references
  // into 甲 3. 丙 is not copied, so its reference keeps its name.
  const { graph, added } = mergeGraph({ nodes: [node('甲'), node('丙')] }, copied, [0, 0], codeFieldsOf);
  expect(added).toEqual(['甲 2', '甲 3', '乙']);
  expect(graph.nodes.at(-1)!.parameters).toEqual({
    text: "={{ $('甲 2').item.json.a + $('甲 3').item.json.a + $('丙').item.json.a }}",
    code: "$('甲 2')",
    words: "$('甲')",
  });
});

it('nodes can have names such as "constructor"', () => {
  // Written as text, because `__proto__:` in an object literal sets the prototype, while JSON
  // makes it an ordinary key.
  const text = `{
    "nodes": [
      {"name": "__proto__", "type": "code", "position": [0, 0]},
      {"name": "constructor", "type": "code", "position": [0, 0]}
    ],
    "connections": {
      "__proto__": {"main": [[{"node": "constructor"}]]},
      "constructor": {"main": [[{"node": "__proto__"}]]}
    },
    "pinData": {"__proto__": []}
  }`;
  const check = checkGraphText(text);
  if (!check.ok) throw new Error(check.reason);
  const picked = pickGraph(check.graph, ['__proto__', 'constructor']);
  const once = mergeGraph({ nodes: [] }, picked, [0, 0]).graph;
  const twice = mergeGraph(once, picked, [0, 0]).graph;
  expect(joined(twice)).toEqual([
    '__proto__ > constructor',
    'constructor > __proto__',
    '__proto__ 2 > constructor 2',
    'constructor 2 > __proto__ 2',
  ]);
  expect(Object.keys(twice.pinData ?? {})).toEqual(['__proto__', '__proto__ 2']);
});
