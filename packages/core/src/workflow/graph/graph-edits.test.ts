/*
 * Checks the edits of a workflow graph: renaming, adding, removing, connecting, moving and
 * updating. Most cases start from the one graph `shop`, which works because no edit may write into
 * the graph it receives. `toBe` asserts that an untouched node, connection record or whole graph
 * is still the same object, while `toEqual` compares only content. Connections are compared as
 * short strings made by `joined`, so an expected result shows their order too.
 */
import { describe, expect, it } from 'vitest';
import { addNode, connect, disconnect, moveNodes, removeNodes, updateNode } from './graph-edits';
import { settledName, uniqueName } from './node-names';
import { renameNode } from './rename-node';
import { connectionsOf } from './graph-connections';
import type { GraphNode, WorkflowGraph } from './workflow-graph';

/**
 * The id is derived from the name, so nodes with different names also have different ids.
 */
const node = (name: string, parameters: GraphNode['parameters'] = {}): GraphNode => ({
  id: `id-${name}`,
  name,
  type: 'code',
  position: [0, 0],
  parameters,
});

/**
 * `index` is the number of the input at the receiving node, counted from 0.
 */
const end = (name: string, index = 0) => ({ node: name, type: 'main', index });

/**
 * Writes output 1 of 開始 to input 0 of 取資料 as "開始/1 > 取資料/0". The type of the connection is not
 * part of the text.
 */
const joined = (graph: WorkflowGraph) =>
  connectionsOf(graph).map(
    ({ from, fromOutput, end: { node: to, index } }) => `${from}/${fromOutput} > ${to}/${index}`,
  );

/**
 * `JSON.parse` makes `__proto__` an ordinary key. In an object literal, the same key would set the
 * prototype instead.
 */
const parsed = (text: string) => JSON.parse(text) as WorkflowGraph;

/**
 * Output 0 of 開始 is null, so its connection has to keep output index 1. The subject of 寄信 contains
 * the name 取資料 as normal text, without a leading "=", and must survive a rename.
 */
const shop: WorkflowGraph = {
  nodes: [
    node('開始'),
    node('取資料'),
    node('寄信', { to: "={{ $('取資料').item.json.id }}", subject: '取資料 的結果' }),
  ],
  connections: { 開始: { main: [null, [end('取資料')]] }, 取資料: { main: [[end('寄信')]] } },
  pinData: { 取資料: [{ json: { id: 1 } }] },
};

describe('renaming a node', () => {
  it('changes the connections, pinned data and expressions too, and keeps all other nodes', () => {
    const renamed = renameNode(shop, '取資料', '取訂單');
    expect(renamed.nodes.map(({ name }) => name)).toEqual(['開始', '取訂單', '寄信']);
    // 開始 refers to no other node, so it must not even be copied.
    expect(renamed.nodes[0]).toBe(shop.nodes[0]);
    expect(renamed.nodes[2]?.parameters).toEqual({
      to: "={{ $('取訂單').item.json.id }}",
      subject: '取資料 的結果',
    });
    expect(joined(renamed)).toEqual(['開始/1 > 取訂單/0', '取訂單/0 > 寄信/0']);
    expect(renamed.pinData).toEqual({ 取訂單: [{ json: { id: 1 } }] });
    // The graph that was passed in still has its old names.
    expect(joined(shop)).toEqual(['開始/1 > 取資料/0', '取資料/0 > 寄信/0']);
  });

  // Each body is tested as an expression, with "=" in front. 取資料2 only begins with the old name
  // and must stay. A name with a space cannot follow a dot, so the brackets form replaces it. "$&"
  // would insert the matched text if it were used as a replacement pattern. The last row is a bare
  // name, which is no reference.
  it.each([
    ['$("取資料").first()', '取訂單', '$("取訂單").first()'],
    ['$node["取資料"].json', '取訂單', '$node["取訂單"].json'],
    ["$node['取資料'].json", '取訂單', "$node['取訂單'].json"],
    ['$items("取資料", 0)', '取訂單', '$items("取訂單", 0)'],
    ['$node.取資料.json + $node.取資料2.json', '取訂單', '$node.取訂單.json + $node.取資料2.json'],
    ['$node.取資料.json', '取 訂單', '$node["取 訂單"].json'],
    ["$('取資料2') + $('取資料')", '取訂單', "$('取資料2') + $('取訂單')"],
    ["$('取資料')", '$& 元', "$('$& 元')"],
    ["$('取資料')", "Lin's", String.raw`$('Lin\'s')`],
    ['取資料', '取訂單', '取資料'],
  ])('changes %s to %s', (body, to, expected) => {
    // The value is inside an object in an array, so the rename has to search nested parameters.
    // The graph has no `connections` key at all.
    const graph = { nodes: [node('取資料'), node('寄信', { rows: [{ value: `=${body}` }] })] };
    const [, mail] = renameNode(graph, '取資料', to).nodes;
    expect(mail?.parameters).toEqual({ rows: [{ value: `=${expected}` }] });
  });

  // The first rename writes the name as `Lin\'s` inside single quotes. The way back works only if
  // the search looks for this escaped spelling too.
  it('finds a name that contains a quotation mark', () => {
    const quoted = renameNode(shop, '取資料', "Lin's");
    const [, , mail] = renameNode(quoted, "Lin's", '取資料').nodes;
    expect(mail).toEqual(shop.nodes[2]);
  });

  // Neither value begins with "=", so only the callback's list of field names makes `code` count
  // as code.
  it('changes code only in fields that are declared to contain code', () => {
    const graph = { nodes: [node('取資料'), node('程式', { code: "$('取資料')", note: "$('取資料')" })] };
    const [, code] = renameNode(graph, '取資料', '取訂單', () => ['code']).nodes;
    expect(code?.parameters).toEqual({ code: "$('取訂單')", note: "$('取資料')" });
  });

  it('chooses a name that no other node has', () => {
    expect(settledName(shop, '取資料', ' 取訂單 ')).toBe('取訂單');
    expect(settledName(shop, '取資料', '寄信')).toBe('寄信 2');
    // Blank names and names that equal the old one after trimming settle on the old name, and the
    // same graph comes back.
    for (const same of ['   ', '取資料', '取資料 ']) expect(renameNode(shop, '取資料', same)).toBe(shop);
    expect(renameNode(shop, '不存在', '新的')).toBe(shop);
    // The number at the end is counted on and not doubled: "寄信 2" gives the base 寄信 and starts at
    // 3, which is taken, so the result is 4.
    expect(uniqueName('寄信 2', ['寄信', '寄信 2', '寄信 3'])).toBe('寄信 4');
  });

  // 舊的 has a connection to 寄信 but is not a node. When 開始 takes that name, the old connection must
  // disappear and not become one of its own.
  it('does not connect old connections that led to a missing node', () => {
    const stale = { ...shop, connections: { ...shop.connections, 舊的: { main: [[end('寄信')]] } } };
    expect(joined(renameNode(stale, '開始', '舊的'))).toEqual(['舊的/1 > 取資料/0', '取資料/0 > 寄信/0']);
  });
});

describe('nodes and connections', () => {
  it('adds a node on the grid with an unused name', () => {
    // 寄信 is already used in `shop`, and neither coordinate is on the grid: 7 goes down to 0, and
    // 25 goes up to 32.
    const wanted = { type: 'mail', typeVersion: 2, label: '寄信', position: [7, 25] } as const;
    const added = addNode(shop, wanted);
    expect(added.node).toMatchObject({ name: '寄信 2', position: [0, 32], parameters: {}, typeVersion: 2 });
    expect(added.graph.nodes).toEqual([...shop.nodes, added.node]);
    expect(added.graph.connections).toBe(shop.connections);
    expect(addNode(added.graph, wanted).node.name).toBe('寄信 3');
  });

  it('removes a node with its connections and pinned data', () => {
    const removed = removeNodes(shop, ['取資料']);
    expect(removed.nodes).toEqual([shop.nodes[0], shop.nodes[2]]);
    // Output 1 of 開始 loses its only end but keeps its place, and output 0, which was null, becomes
    // an empty list.
    expect(removed).toMatchObject({ connections: { 開始: { main: [[], []] } }, pinData: {} });
  });

  it('connects two handles only once, and disconnects only the given connection', () => {
    // 寄信 has no outputs yet, so connecting its output 1 must also create an empty output 0.
    const connection = { from: '寄信', fromOutput: 1, to: '開始', toInput: 1 };
    const once = connect(shop, connection);
    expect(once.connections?.寄信).toEqual({ main: [[], [end('開始', 1)]] });
    expect(connect(once, connection)).toBe(once);

    // The same output now leads to two inputs of 開始. Removing the one to input 1 must leave the
    // one to input 0.
    const twice = connect(once, { ...connection, toInput: 0 });
    expect(joined(disconnect(twice, connection))).toEqual([...joined(shop), '寄信/1 > 開始/0']);
    for (const impossible of [
      { ...connection, to: '寄信' },
      { ...connection, to: '不存在' },
      { ...connection, fromOutput: -1 },
    ])
      expect(connect(shop, impossible)).toBe(shop);
  });

  it('changes only the given nodes', () => {
    const moved = moveNodes(shop, [{ name: '寄信', position: [-8, 8] }]);
    // Halves are rounded up: -8 becomes 0 and 8 becomes 16.
    expect(moved.nodes[2]?.position).toEqual([0, 16]);
    expect(moved.nodes[0]).toBe(shop.nodes[0]);
    expect(moved.connections).toBe(shop.connections);

    // An undefined value must remove the key itself, so the keys are compared and not only the
    // values.
    const [, changed] = updateNode(shop, '取資料', { disabled: true, parameters: undefined }).nodes;
    expect(Object.keys(changed ?? {})).toEqual(['id', 'name', 'type', 'position', 'disabled']);
  });
});

// A plain lookup of "constructor" or "toString" finds a member that every object inherits, and
// assigning to "__proto__" changes the prototype. Edits must therefore read and write own keys
// only.
it('keeps unknown keys, and the connections of nodes with names such as "constructor"', () => {
  const graph = parsed(`{
    "meta": {"by": "hand"},
    "nodes": [
      {"id": "a", "name": "__proto__", "type": "code", "position": [0, 0], "color": 3},
      {"id": "b", "name": "constructor", "type": "code", "position": [0, 0]},
      {"id": "c", "name": "取資料", "type": "code", "position": [0, 0]}
    ],
    "connections": {
      "__proto__": {"main": [[{"node": "constructor", "type": "main", "index": 0, "label": "x"}]], "ai": []},
      "constructor": {"main": [[{"node": "__proto__", "type": "main", "index": 0}]]}
    },
    "pinData": {"__proto__": [{"json": {}}]}
  }`);
  const edited = connect(renameNode(graph, '取資料', 'toString'), {
    from: 'toString',
    fromOutput: 0,
    to: '__proto__',
    toInput: 0,
  });
  expect(joined(edited)).toEqual([...joined(graph), 'toString/0 > __proto__/0']);
  // The text is compared because it shows `__proto__` only if it is a real key of the result.
  expect(JSON.stringify(edited)).toContain('"pinData":{"__proto__":[{"json":{}}]}');
  expect(JSON.stringify(edited)).toContain('"label":"x"');
  expect(edited).toMatchObject({ meta: { by: 'hand' }, nodes: [{ color: 3 }, {}, {}] });
});

// A search that calls itself once for each level could exhaust the call stack here. The value
// contains no reference, so the node must also stay the same object.
it('works for a value that is nested thousands of levels deep', () => {
  const deep = JSON.parse('['.repeat(5000) + ']'.repeat(5000)) as unknown;
  const graph = { nodes: [node('取資料'), node('程式', { deep })] };
  expect(renameNode(graph, '取資料', '取訂單').nodes[1]).toBe(graph.nodes[1]);
});
