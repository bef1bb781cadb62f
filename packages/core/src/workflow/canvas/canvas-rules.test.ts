import { nodeTypeWith } from '@velmora/test-kit/workflow/node-fields';
import { expect, it } from 'vitest';
import type { WorkflowGraph } from '../graph/workflow-graph';
import type { NodeType } from '../node-form/node-type';
import { canvasMenuRows, menuTargets, type CanvasMenuHandlers } from './canvas-menu-rows';
import { dragTracks } from './drag-tracks';
import { fitsOnLoad } from './fits-on-load';
import { dropPosition, newNodeFor } from './new-node';
import { nodeIcon } from './node-icon';
import { inputCount, inputNamesOf, outputCount, outputLabel, outputNamesOf } from './inputs-and-outputs';
import { searchSections } from './node-search';
import { readNote } from './note-text';

const state = { editable: true, pinned: false, disabled: false, note: false, locked: false };
const none = new Proxy({}, { get: () => () => {} });
const handlers = { node: none, pane: none, connection: none } as CanvasMenuHandlers;

/** The labels of the rows, with "-" for a divider. */
const menu = (target: 'node' | 'connection' | 'pane', changes: Partial<typeof state> = {}) =>
  canvasMenuRows(target, { ...state, ...changes }, handlers).map(({ label }) => label ?? '-');

it('offers the rows that suit the node, and to people who may not edit only those that change nothing', () => {
  expect(menu('node').join(' ')).toBe(
    '開啟設定 重新命名 複製一份 - 複製 剪下 - 釘選資料 停用 加上便利貼 - 刪除',
  );
  expect(menu('node', { pinned: true, disabled: true, note: true, locked: true }).join(' ')).toContain(
    '- 取消釘選資料 取消鎖定 啟用 加上便利貼 -',
  );
  expect(menu('pane')).toEqual(['新增節點', '加上便利貼', '-', '全選', '整理排版']);
  expect(
    (['node', 'pane', 'connection'] as const).map((target) => menu(target, { editable: false })),
  ).toEqual([['開啟設定'], ['全選'], []]);
  expect([menuTargets(['A', 'B'], 'B'), menuTargets(['A', 'B'], 'C')]).toEqual([['A', 'B'], ['C']]);
});

const offered = (name: string, changes: Partial<NodeType>): NodeType => ({
  ...nodeTypeWith([], name),
  runnable: true,
  listed: true,
  description: '',
  ...changes,
});

it('lists the node types by group, and finds them by any of their texts', () => {
  const types = [
    offered('manual', { group: 'trigger', label: '手動', description: '按下 Run 時開始，不等請求' }),
    offered('httpRequest', { group: 'action', label: 'HTTP 請求' }),
    offered('respond', { group: 'core', listed: false }),
    offered('stickyNote', { group: 'core', runnable: false }),
    offered('future', { group: 'new' }),
  ];
  const found = (words: string) => {
    const { sections, nothingFound } = searchSections(types, words);
    return [
      ...sections.map(({ label, types: held }) => [label, ...held.map(({ name }) => name)]),
      nothingFound,
    ];
  };
  expect(found('  ')).toEqual([['觸發', 'manual'], ['動作', 'httpRequest'], false]);
  expect(found(' RUN ')).toEqual([['', 'manual'], false]);
  expect(found('請求')).toEqual([['', 'manual', 'httpRequest'], false]);
  expect(found('t')).toEqual([['', 'httpRequest', 'future'], false]);
  expect(found('respond')).toEqual([[''], true]);
});

it('puts a new node where the menu was opened, unless there is already one', () => {
  const type = { ...nodeTypeWith([{ key: 'a', default: 1 }, { key: 'b' }], 'mail'), typeVersion: 2 };
  expect(newNodeFor(type, { x: 33, y: 7 }, [[53, 7]])).toEqual({
    type: 'mail',
    typeVersion: 2,
    label: 'mail',
    position: [33, 7],
    parameters: { a: 1 },
  });
  const cards = Array.from({ length: 80 }, (_, at) => [at * 40 + 10, at * 40] as const);
  expect(dropPosition({ x: 0, y: 0 }, cards.slice(0, 2))).toEqual([80, 80]);
  expect(dropPosition({ x: 0, y: 0 }, cards)).toEqual([2000, 2000]);
});

it('counts and names the inputs and outputs of a node', () => {
  const merge: NodeType = {
    ...nodeTypeWith([{ key: 'mode' }, { key: 'numberInputs', kind: 'number', showWhen: { mode: 'append' } }]),
    inputs: 2,
    inputNames: ['左', '右'],
    dynamicInputs: true,
  };
  const count = (numberInputs: unknown, mode = 'append') => inputCount(merge, { mode, numberInputs });
  expect([5, 1, 40, '3', 'x', undefined].map((held) => count(held))).toEqual([5, 2, 10, 3, 2, 2]);
  expect([count(5, 'join'), inputCount({ ...merge, dynamicInputs: false }, { numberInputs: 5 })]).toEqual([
    2, 2,
  ]);
  expect(inputNamesOf(merge, { mode: 'append', numberInputs: 4 })).toEqual(['左', '右', '輸入 3', '輸入 4']);
  expect(inputNamesOf(merge)).toEqual(['左', '右']);
  expect([inputCount(null), outputCount(undefined), outputCount({ ...merge, outputs: [] })]).toEqual([
    1, 1, 1,
  ]);
  expect([
    outputNamesOf({ ...merge, outputs: [{}, {}], outputNames: ['真'] }, { onError: 'continueErrorOutput' }),
    outputNamesOf(null, {}),
  ]).toEqual([['真', '', '錯誤'], ['']]);
  expect([outputLabel(['真', ''], 1), outputLabel([], 2)]).toEqual(['', '輸出線 3']);
});

it.each([
  ['## 每週 **報表**', 2, ['每週 ', '*報表']],
  ['#標題', 0, ['#標題']],
  ['#### 四', 0, ['#### 四']],
  ['# 標題\r', 0, ['# 標題\r']],
  ['****', 0, ['****']],
  ['**a*b** <b>', 0, ['**a*b** <b>']],
  ['', 0, []],
])('reads the line %j of a note', (text, level, spans) => {
  const [line, ...others] = readNote(text);
  expect(others).toEqual([]);
  expect(line?.level).toBe(level);
  expect(line?.spans.map((span) => (span.bold ? '*' : '') + span.text)).toEqual(spans);
});

it('dragging a divider changes only the two columns beside it', () => {
  const was = { a: 1, b: 1, c: 2 };
  const shown = ['a', 'b', 'c'] as const;
  expect(dragTracks(was, shown, 0, 50, 400, 20)).toEqual({ a: 1.5, b: 0.5, c: 2 });
  expect(dragTracks(was, shown, 0, -500, 400, 20)).toEqual({ a: 0.2, b: 1.8, c: 2 });
  expect(dragTracks(was, ['a', 'c'], 0, 500, 300, 30)).toEqual({ a: 2.7, b: 1, c: 0.3 });
  for (const [divider, by, strip, narrowest] of [
    [2, 50, 400, 20],
    [-1, 50, 400, 20],
    [0, 50, 0, 20],
    [0, Number.NaN, 400, 20],
    [0, 50, 400, 101],
  ] as const)
    expect(dragTracks(was, shown, divider, by, strip, narrowest)).toBe(was);
});

it('shows a question mark for an unknown icon', () => {
  expect(nodeIcon('table')).not.toBe(nodeIcon('questionMark'));
  for (const name of ['', 'constructor', '__proto__']) expect(nodeIcon(name)).toBe(nodeIcon('questionMark'));
});

it('shows the whole graph when another workflow is opened or an empty one gets nodes, and keeps the view otherwise', () => {
  const empty: WorkflowGraph = { nodes: [] };
  const one: WorkflowGraph = { nodes: [{ id: 'a', name: 'A', type: 'x', position: [0, 0] }] };
  const fits = (before: WorkflowGraph, now: WorkflowGraph, id = 'a') =>
    fitsOnLoad({ graph: before, loadedFor: 'a' }, { graph: now, loadedFor: id });
  expect([fits(one, one), fits(one, one, 'b'), fits(empty, one), fits(one, empty, 'b')]).toEqual([
    false,
    true,
    true,
    true,
  ]);
});
