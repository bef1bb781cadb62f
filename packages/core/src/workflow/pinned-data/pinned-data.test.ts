/*
 * Checks the round trip of pinned data through the graph, the parsing of typed drafts, and the
 * text search in nested data. Pins are written with one function and read back with others, so the
 * stored form and the reading form must agree. Drafts are compared by their items or by the
 * message that refuses them.
 */
import { expect, it } from 'vitest';
import type { WorkflowGraph } from '../graph/workflow-graph';
import { containsText } from './contains-text';
import { LONGEST_DRAFT, readDraft, whyItWillNotParse } from './pin-draft';
import {
  editedPin,
  hasPin,
  isPinCut,
  pinnedItems,
  pinnedOutputs,
  withoutPin,
  withPin,
  type PinnedItem,
} from './pinned-data';

const EMPTY: WorkflowGraph = { nodes: [] };
const a: PinnedItem = { a: 1 };
const b: PinnedItem = { b: [2] };

it.each([[[[]]], [[[a]]], [[[a, b]]], [[[], []]], [[[a], [b]]], [[[], [b], []]]])(
  'reads the pinned items %j',
  (itemLists) => {
    // The JSON copy stands for saving and loading. The name `__proto__` must stay an own key
    // throughout, since a plain assignment would set the prototype instead.
    const graph = JSON.parse(JSON.stringify(withPin(EMPTY, '__proto__', itemLists))) as WorkflowGraph;
    expect(pinnedOutputs(graph, '__proto__')).toEqual(itemLists);
    expect(pinnedItems(graph, '__proto__')).toEqual(itemLists.flat());
    expect(hasPin(withoutPin(graph, '__proto__'), '__proto__')).toBe(false);
  },
);

it('distinguishes a node without pinned data from one that is pinned with no items', () => {
  expect([hasPin(EMPTY, 'constructor'), pinnedOutputs(EMPTY, 'constructor')]).toEqual([false, null]);
  expect(pinnedItems({ pinData: { 取資料: [] } }, '取資料')).toEqual([]);
});

it('reads pinned data of other programs, and leaves out what is not an item', () => {
  // The bare `a` is kept, `b` is taken out of its `json`, and the last two are dropped: a `json`
  // that is not an object marks a cut, and 3 is not a record.
  const pinData = { 取資料: [a, { json: b, pairedItem: 0 }, { json: null, truncated: true }, 3] };
  expect(pinnedOutputs({ pinData }, '取資料')).toEqual([[a, b]]);
  expect(pinnedOutputs({ pinData: { 取資料: 'x' } }, '取資料')).toEqual([[]]);
});

it('remembers that only the first items were pinned, without a mark in the graph', () => {
  const cut = withPin(EMPTY, '取資料', [[a], [b]], true);
  expect(cut.pinData).toEqual({ 取資料: [[{ json: a }], [{ json: b }]] });
  // The mark belongs to the stored array itself, so it survives a new node name. Pinning again
  // builds a new array, which has no mark.
  expect(isPinCut({ pinData: { 新名字: cut.pinData!.取資料 } }, '新名字')).toBe(true);
  expect(isPinCut(withPin(cut, '取資料', [[a], [b]]), '取資料')).toBe(false);
});

it('replaces only the output that was edited', () => {
  expect(editedPin([[a], [b]], 0, [])).toEqual([[], [b]]);
  // Output 2 needs three lists, so the missing output 1 is filled with an empty one.
  expect(editedPin([[a]], 2, [b])).toEqual([[a], [], [b]]);
});

it.each<[string, unknown]>([
  ['{"a": 1}', [a]],
  ['{"json": {"a": 1}}', [a]],
  ['[{"json": {"a": 1}, "line": 0}, {"b": [2]}]', [a, b]],
  ['{"json": {"a": 1}, "status": 200}', [{ json: a, status: 200 }]],
  ['[]', []],
  [' \n', '內容是空的。請貼上或輸入 JSON 資料。'],
  ['"x"', '請輸入項目陣列，例如 [{ "name": "第一筆" }]。'],
  ['[{"a": 1}, 2]', '每個項目都要是物件，例如 { "name": "第一筆" }。'],
  ["{'a': 1}", '內容使用了單引號。JSON 只接受雙引號 "。'],
])('parses %s', (text, outcome) => {
  const draft = readDraft(text);
  expect(draft.ok ? draft.items : draft.why).toEqual(outcome);
});

it('tells where a text is invalid, for the messages of each browser', () => {
  const text = '[\n  {"a": 1 \'b\'}\n]';
  const why = (message: string) => whyItWillNotParse(text, new SyntaxError(message));
  expect(why('Unexpected token in JSON at position 9 (line 2 column 8)')).toMatch(/^第 2 行第 8 個字/);
  expect(why('Unexpected token in JSON at position 9')).toMatch(/^第 2 行附近/);
  expect(why('Unexpected end')).toBe('內容不是合法的 JSON，請檢查括號與逗號。');
  expect(readDraft(text)).toMatchObject({ ok: false, why: expect.stringMatching(/^第 2 行/) as string });
});

it('accepts a text of the maximum length, but not a longer one', () => {
  // The 4 are the brackets and quotes, so the text has exactly the maximum length and is refused
  // only for its string item.
  const longest = `["${'x'.repeat(LONGEST_DRAFT - 4)}"]`;
  expect(readDraft(longest)).toMatchObject({ why: expect.stringContaining('每個項目') as string });
  expect(readDraft(`${longest} `)).toMatchObject({ why: expect.stringContaining('資料太大') as string });
});

it('finds a text in keys and values at any level', () => {
  const deep = JSON.parse(`${'['.repeat(5000)}{"ABC": null}${']'.repeat(5000)}`) as unknown;
  expect([containsText(deep, 'abc'), containsText(deep, 'null'), containsText(deep, 'x')]).toEqual([
    true,
    true,
    false,
  ]);
  // Positions in a list are not keys, so '0' is not found in `['a']`.
  expect([
    containsText({ n: [{ k: 'xAbcx' }] }, 'abc'),
    containsText([12.5], '2.5'),
    containsText(['a'], '0'),
  ]).toEqual([true, true, false]);
});
