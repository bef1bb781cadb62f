/*
 * Checks how the passes of a run are grouped by node and updated, and how items are split by
 * output together with their files. `rowsByNodeOf` builds the map that `groupRows` turns into
 * groups and that `putTurn` copies with one list replaced. Rows and items go through the real
 * shapes, so the fallbacks apply here too.
 */
import * as v from 'valibot';
import { expect, it } from 'vitest';
import type { RunNodeStatus } from './run-node-status';
import { runItemShape, runNodeRowShape, type RunNodeRow } from './run-record';
import { detailsOf, fileSectionsOf, hasFiles, itemsAsOneList, itemsByOutput } from './run-files';
import { groupRows, putTurn, rowsByNodeOf } from './run-rows';

/**
 * The id follows from name and index, so a second call with the same two gives the pass that
 * `putTurn` will replace. Fields left out get their fallbacks, such as 0 for `output_count`.
 */
const turn = (
  name: string,
  index: number,
  status: RunNodeStatus,
  more: Partial<RunNodeRow> = {},
): RunNodeRow =>
  v.parse(runNodeRowShape, {
    id: `${name}-${index}`,
    node_name: name,
    run_index: index,
    status,
    ...more,
  });

it('groups the passes of a loop at the position where the run first reached their node', () => {
  // The rows are out of order, and `constructor` is a name that every plain object inherits, so
  // grouping by name needs a `Map` or a similar guard.
  const rows = [
    turn('constructor', 3, 'failed', { run_order: 8, output_count: 1 }),
    turn('寄信', 1, 'success', { run_order: 9 }),
    turn('constructor', 1, 'success', { run_order: 2, output_count: 4 }),
    turn('constructor', 2, 'success', { run_order: 5, output_count: 2 }),
    turn('開始', 1, 'success', { run_order: 1 }),
  ];
  const groups = groupRows(rowsByNodeOf(rows));
  expect(groups.map(({ nodeName, manyTurns }) => [nodeName, manyTurns])).toEqual([
    ['開始', false],
    ['constructor', true],
    ['寄信', false],
  ]);
  // The count is 4 + 2 + 1 = 7 and the first order is the smallest of 2, 5 and 8. The status comes
  // from pass 3, which is last only after sorting by `run_index`.
  expect(groups[1]).toMatchObject({ status: 'failed', itemCount: 7, firstOrder: 2 });
  expect(groups[1]?.turns.map(({ row, label }) => [row.run_index, label])).toEqual([
    [1, '第 1 次'],
    [2, '第 2 次'],
    [3, '第 3 次'],
  ]);
  expect(groupRows(new Map())).toEqual([]);
});

it('updates a pass without changing other nodes, and never sets an ended pass back to running', () => {
  const held = rowsByNodeOf([turn('甲', 1, 'success'), turn('乙', 2, 'running')]);
  // A late event must return the very same map, not an equal copy.
  expect(putTurn(held, turn('甲', 1, 'running'))).toBe(held);
  expect(putTurn(held, turn('甲', 1, 'waiting'))).toBe(held);
  // The first call adds a pass with a new id, sorted before the held one. The second replaces the
  // held pass, which may still change because it was running.
  const next = putTurn(putTurn(held, turn('乙', 1, 'success')), turn('乙', 2, 'failed'));
  expect(next.get('甲')).toBe(held.get('甲'));
  expect(next.get('乙')?.map(({ status }) => status)).toEqual(['success', 'failed']);
});

it('groups items by their outputs, together with their files', () => {
  const items = v.parse(v.array(runItemShape), [
    { json: { a: 1 }, line: 1 },
    { json: 2, line: 1e9, binary: {} },
    { json: { a: 3 }, line: 1, binary: { 圖: { id: 7, fileName: 5, bytes: '9', mimeType: 'image/png' } } },
  ]);
  const { itemLists, files } = itemsByOutput(items);
  expect(itemLists).toEqual([[2], [{ a: 1 }, { a: 3 }]]);
  expect([hasFiles(files), hasFiles(files.slice(0, 1))]).toEqual([true, false]);
  // The number counts within one output: this item is the third of all, but the second of output
  // 1.
  expect(fileSectionsOf(files[1]!)).toEqual([
    {
      number: 2,
      label: '第 2 筆',
      files: [{ key: '圖', id: '7', fileName: '', mimeType: 'image/png', size: '0 B' }],
    },
  ]);
  expect(itemsAsOneList(items).itemLists).toEqual([[{ a: 1 }, 2, { a: 3 }]]);
  // Without items there is still one list, for the first output.
  expect(itemsByOutput([]).itemLists).toEqual([[]]);
  expect(detailsOf(null)).toMatchObject({ id: '', fileSize: '', bytes: 0 });
});
