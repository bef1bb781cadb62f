/*
 * Tests the functions that turn the items of a node into what its dialog shows: expressions, lines
 * of JSON, rows of fields, choices of an input node, and groups of fields under headers. The first
 * tests pass plain items. Later ones share one workflow graph, whose choices go from
 * `inputChoices` into `ancestorGroups` and then through `flattenGroups`. Results are mostly
 * reduced to strings or short tuples before they are compared, so that one expectation covers
 * order, nesting and notes together.
 */
import { expect, it } from 'vitest';
import type { NodeOutput } from '../run/run-endpoints';
import type { WorkflowGraph } from '../graph/workflow-graph';
import { ancestorGroups, clockVariables, variablesGroup } from './ancestor-groups';
import { expressionFor, rootOfNode } from './data-path';
import { inputChoices, pickedInput } from './input-choices';
import { jsonLines, type JsonLine } from './json-lines';
import { schemaForItems, schemaKeys } from './schema';
import { flattenGroups } from './schema-groups';
import { schemaListOf } from './schema-list';
import { flattenSchema, headerId, type SchemaRow } from './schema-rows';

/** The text with indents, and a space between a key and its value. */
const written = (lines: readonly JsonLine[]) =>
  lines
    .map(
      ({ depth, key, text, comma }) => `${'  '.repeat(depth)}${key && `${key} `}${text}${comma ? ',' : ''}`,
    )
    .join('\n');

/** `{a: {a: …}}`. */
const nested = (depth: number): unknown => {
  let value: unknown = 1;
  // Wraps from the innermost value outwards, so `nested(2)` gives `{a: {a: 1}}`, and a depth of
  // 5000 needs no recursion here.
  for (let at = 0; at < depth; at += 1) value = { a: value };
  return value;
};

it.each([
  [['名稱'], '$json', '{{ $json.名稱 }}'],
  [['a b', 0, 'c'], '$json', "{{ $json['a b'][0].c }}"],
  [["it's", 'a}}b'], '$json', String.raw`{{ $json["it's"]['a}\u007db'] }}`],
  [['id'], rootOfNode('取資料'), "{{ $('取資料').item.json.id }}"],
  [['id'], rootOfNode("Get user's orders"), `{{ $("Get user's orders").item.json.id }}`],
  [['$now'], '', '{{ $now }}'],
  [['$vars', 'a b'], '', "{{ $vars['a b'] }}"],
  [[], '$json', '{{ $json }}'],
])('writes the path %j under %s as %s', (path, root, expected) => {
  expect(expressionFor(path, root)).toBe(expected);
});

it('writes items as valid JSON', () => {
  const items = [{ id: 1, tags: ['a"b', []], none: null, deep: { '': {} } }, {}, { ok: false }];
  const { lines, cut } = jsonLines(items);
  expect([JSON.parse(written(lines)), cut]).toEqual([items, false]);
  expect(written(lines)).toBe(JSON.stringify(items, null, 2));

  // Brackets around inner values have null as `valuePath`, so the filter keeps plain values and
  // empty containers. An empty path is still an array and therefore truthy, which is why the
  // second item stays in as `['{}', []]`.
  const dragged = lines.filter(({ valuePath }) => valuePath).map(({ text, valuePath }) => [text, valuePath]);
  expect(dragged.slice(0, 3)).toEqual([
    ['1', ['id']],
    [String.raw`"a\"b"`, ['tags', 0]],
    ['[]', ['tags', 1]],
  ]);
  expect(dragged).toContainEqual(['{}', []]);
  expect(written(jsonLines([]).lines)).toBe('[]');
});

it('lists the fields of all items, with the values of the item that is shown', () => {
  const items = [
    { name: '白瓷蓋碗', tags: ['茶', '瓷'], seller: null },
    { name: '提袋', stock: 3, seller: { city: '北門' } },
  ];
  const list = (at: number, search = '', collapsed: string[] = []) =>
    schemaListOf(items, { at, search, collapsed: new Set(collapsed) });
  const shown = (rows: readonly SchemaRow[]) =>
    rows.map(({ level, key, value }) => `${' '.repeat(level)}${key} ${value}`);

  // `city` is listed although `seller` is null in the first item, because the second item has it.
  // Its value stays blank, as does that of `stock`.
  expect(shown(list(0).rows)).toEqual([
    ...['name 白瓷蓋碗', 'tags ', ' tags[0] 茶', ' tags[1] 瓷'],
    ...['seller ', ' city ', 'stock '],
  ]);
  // The keys of the shown item come first, so `stock` moves up and `tags`, which only the other
  // item has, goes last. A collapsed row is identified by its expression.
  expect(shown(list(1, '', ['{{ $json.tags }}']).rows)).toEqual([
    ...['name 提袋', 'stock 3', 'seller ', ' city 北門', 'tags '],
  ]);
  // `tags` is in the collapsed set, yet its matching element is shown during a search. The count
  // of 3 is the number of rows, so it includes `tags`, which is only there as the parent of a
  // match.
  const { rows, countLine, noMatch } = list(0, ' 瓷', ['{{ $json.tags }}']);
  expect([shown(rows), countLine, noMatch]).toEqual([
    ['name 白瓷蓋碗', 'tags ', ' tags[1] 瓷'],
    '找到 3 個欄位',
    false,
  ]);
  expect(shown(list(0, 'TAGS').rows)).toHaveLength(3);
  expect({
    noMatch: list(0, '沒有').noMatch,
    empty: schemaListOf([{}], { at: 0, search: '', collapsed: new Set() }).empty,
  }).toEqual({ noMatch: true, empty: true });
  // The index stays 1 although `tags[0]` was filtered out, so the expression still points to the
  // right element.
  expect(rows.at(-1)?.expression).toBe('{{ $json.tags[1] }}');
  // Neither the order of the keys nor the number of items may change the result.
  expect(schemaKeys([{ a: 1, b: 2 }])).toBe(schemaKeys([{ b: 1 }, { a: 2 }, { a: 3 }]));
});

it('shows the beginning of data that is too large or nested too deeply', () => {
  const wide = Object.fromEntries(Array.from({ length: 50_000 }, (_, at) => [`key ${at}`, [at]]));
  // The cases are large in different ways: depth, number of keys, length of one text and length of
  // a list. The long text makes only a few lines, so there `cut` comes from the limit of 5000 code
  // units for one text.
  const cases = [[nested(5000)], [wide], [{ text: '字'.repeat(1_000_000) }], [[...Array(200_000).keys()]]];
  for (const items of cases) {
    const { lines, cut } = jsonLines(items);
    const { rows } = flattenSchema(schemaForItems(items, 0));
    const found = schemaListOf(items, { at: 0, search: 'nothing', collapsed: new Set() });
    const texts = [...lines.map(({ key, text }) => key + text), ...rows.map(({ value }) => value)];
    expect([cut, lines.length <= 1000, rows.length <= 1000, found.rows]).toEqual([true, true, true, []]);
    // The limit on lines would not be enough for this: 1000 lines of 5000 code units each would
    // make five million.
    expect(texts.join('').length).toBeLessThan(300_000);
  }
});

/**
 * 判斷 leads to 寄信 in two ways: from its output 0 through 整理, and from its output 1 directly to the
 * second input.
 */
const GRAPH: WorkflowGraph = {
  nodes: ['開始', '判斷', '整理', '寄信'].map((name) => ({ id: name, name, type: 't', position: [0, 0] })),
  connections: {
    開始: { main: [[{ node: '判斷', type: 'main', index: 0 }]] },
    判斷: { main: [[{ node: '整理', type: 'main', index: 0 }], [{ node: '寄信', type: 'main', index: 1 }]] },
    整理: { main: [[{ node: '寄信', type: 'main', index: 0 }]] },
  },
  pinData: { 開始: [{ json: { 來源: '釘選' } }] },
};
const look = { inputNames: ['一般', '急件'], iconOf: (name: string) => `<${name}>` };

it('offers each node that leads to the open one, the nearest first', () => {
  const choices = inputChoices(GRAPH, '寄信', look);
  // The direct connection gives 判斷 a depth of 1 and thus `$json`, but both of its outputs are
  // listed. Its hint is 急件 because input number 2 reads `inputNames[1]`. 開始 is not connected
  // directly, so it has no hint and its root names the node.
  expect(choices.map(({ value, hint, root, outputs }) => [value, hint, root, outputs])).toEqual([
    ['判斷', '急件', '$json', [0, 1]],
    ['整理', '一般', '$json', [0]],
    ['開始', '', "$('開始').item.json", [0]],
  ]);
  expect(pickedInput(choices, '開始')?.value).toBe('開始');
  expect(pickedInput(choices, '刪掉的')?.value).toBe('判斷');
  expect(inputChoices(GRAPH, '開始', look)).toEqual([]);
});

it('puts the fields of each node before the open one under a header', () => {
  const output = (lines: unknown[][], runId: string | null = 'r'): NodeOutput => ({
    run_id: runId,
    turns: [],
    lines,
    note: '',
  });
  const choices = inputChoices(GRAPH, '整理', look);
  // Only 判斷 gets a read. The item of 開始 comes from `pinData` in the graph.
  const groupsFor = (read: { output?: NodeOutput; failed: boolean }) => [
    ...ancestorGroups({ graph: GRAPH, choices, reads: new Map([['判斷', read]]), picked: new Map() }),
    variablesGroup({
      at: new Date('2026-07-15T20:00:00Z'),
      workflowId: 'w',
      workflowName: '訂單',
      prevNodeName: '判斷',
      variables: { 門市: '北門' },
    }),
  ];
  const linesOf = (read: { output?: NodeOutput; failed: boolean }, search = '', collapsed: string[] = []) =>
    flattenGroups(groupsFor(read), { search, collapsed: new Set(collapsed) }).lines.map((line) =>
      line.kind === 'row' ? line.row.expression : `${line.title} ${line.itemCount ?? ''} ${line.note}`,
    );
  const otherHeaders = ['開始', ''].map(headerId);

  // Only the output that leads to the open node is used.
  expect(
    linesOf({ output: output([[{ 金額: 5 }], [{ 其他: 1 }]]), failed: false }, '', [headerId('')]),
  ).toEqual(['判斷 1 ', '{{ $json.金額 }}', '開始 1 ', "{{ $('開始').item.json.來源 }}", '內建變數  ']);
  const [first] = [{ failed: true }, { failed: false }].map((read) => linesOf(read, '', otherHeaders)[0]);
  expect(first).toBe('判斷  讀不到這個節點的資料。');
  expect(linesOf({ failed: false }, '', otherHeaders)[0]).toBe('判斷  載入中…');
  // A null run id means that the node never ran, while a run with an empty list has its own note.
  // Both count 0 items, whereas a loading or failed read leaves the count blank.
  expect(linesOf({ output: output([], null), failed: false }, '', otherHeaders)[0]).toBe(
    '判斷 0 這個節點還沒有執行過。',
  );
  expect(linesOf({ output: output([[]]), failed: false }, '', otherHeaders)[0]).toBe(
    '判斷 0 這次執行沒有輸出資料。',
  );
  expect(linesOf({ failed: false }, 'today', [headerId('開始')]).slice(-2)).toEqual([
    '內建變數  ',
    '{{ $today }}',
  ]);

  // All groups share one limit of rows, and 1200 fields use it up. The later groups keep their
  // headers, with a note that explains the missing rows.
  const full = output([[Object.fromEntries(Array.from({ length: 1200 }, (_, at) => [`k${at}`, at]))]]);
  const lines = linesOf({ output: full, failed: false });
  expect(lines.slice(-2)).toEqual([
    '開始 1 欄位太多，這一段沒有畫出來。',
    '內建變數  欄位太多，這一段沒有畫出來。',
  ]);
});

it('$today changes at midnight in the time zone of the workflow', () => {
  // This is 04:00 on the next day at +08:00, but 21:00 on the same day in London, where summer
  // time applies.
  const at = new Date('2026-07-15T20:00:00Z');
  const inTaipei = { $now: '2026-07-16T04:00:00+08:00', $today: '2026-07-16' };
  expect(clockVariables(at)).toEqual(inTaipei);
  // An unknown time zone gives the same result as leaving it out, instead of throwing.
  expect(clockVariables(at, 'Mars/Olympus')).toEqual(inTaipei);
  expect(clockVariables(at, 'Europe/London')).toEqual({
    $now: '2026-07-15T21:00:00+01:00',
    $today: '2026-07-15',
  });
});
