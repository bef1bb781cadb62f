/*
 * Groups three rows by a field, folds the middle group and ticks from the first row to the last
 * with Shift. The row in the folded group must stay out of the selection.
 */
import { openDataset } from '@velmora/test-kit/custom-data/open-dataset';
import { expect, test } from 'vitest';
import { gridHandlersOf } from './grid-handlers';

test('a press with Shift does not select the rows of a folded group in between', async () => {
  const { stores, fieldIds, rowTitled } = await openDataset({
    rows: [
      { title: '甲', values: { 狀態: '未付' } },
      { title: '乙', values: { 狀態: '已付' } },
      { title: '丙' },
    ],
  });
  stores.sort.setGrouping({ ...stores.sort.grouping(), field: String(fieldIds.狀態) });
  // The groups must have arrived before the next line reads the second one and folds it by its
  // token.
  await expect.poll(() => stores.rowsOnScreen()).toHaveLength(3);
  stores.toggleFoldedGroup(stores.groups.store.getState().groups[1]!.token);

  const { onTickRow } = gridHandlersOf(stores);
  onTickRow(rowTitled('甲'), true, { range: false });
  onTickRow(rowTitled('丙'), true, { range: true });
  expect(stores.bulk.selection.getState().selection).toEqual({
    kind: 'ticked',
    ids: new Set([rowTitled('甲').id, rowTitled('丙').id]),
  });
});
