/*
 * Checks how grouped rows are loaded, read again and extended when responses arrive late, out of
 * order or not at all. `openGroups` keeps two kinds of pending reads apart: `reads` for all groups
 * in one response, and `batches` for further rows of a single group. A test responds to them by
 * their place in the order of sending, and `outline` then shows each group with its loaded rows
 * and its count. The groups are read through one `drawnGroupsReader`, so tests can also compare
 * the identity of what is drawn.
 */
import { customDataRowShape, type CustomDataRow } from '@velmora/core/custom-data/row/custom-data-row';
import type { GroupBatchAnswer } from '@velmora/core/custom-data/rows-list/rows-list-endpoints';
import type { RowGroupsAnswer } from '@velmora/core/custom-data/rows-list/rows-list-requests';
import { customTableFieldShape } from '@velmora/core/custom-table/field/custom-table-field';
import { EMPTY_GROUP_TOKEN, groupTokenOf } from '@velmora/core/custom-table/row-grouping/group-token';
import { handCalls } from '@velmora/test-kit/hand-calls';
import * as v from 'valibot';
import { expect, test } from 'vitest';
import { drawnGroupsReader } from './drawn-groups';
import { createListInUse } from '../../list-in-use/list-in-use';
import { createUnsavedRows } from '../unsaved-rows/unsaved-rows';
import { createRowGroups } from './row-groups';

const row = (id: string): CustomDataRow => v.parse(customDataRowShape, { id, custom_table_id: 't' });

/**
 * An empty `ids` still splits into one part, so a group without rows needs an explicit `count`, or
 * it would get 1.
 */
const group = (key: string | null, ids: string, count = ids.split(' ').length): GroupBatchAnswer => ({
  key,
  count,
  rows: ids.split(' ').filter(Boolean).map(row),
  statistics: { title: { kind: 'count_all', value: count } },
});

const answerOf = (...groups: GroupBatchAnswer[]): RowGroupsAnswer => ({ groups, rowCount: null });

const TODO = groupTokenOf('todo');

function openGroups() {
  const reads = handCalls<[askAnew: boolean], RowGroupsAnswer>();
  const batches = handCalls<[token: string, offset: number], GroupBatchAnswer>();
  let fieldId = 1;
  const groups = createRowGroups({
    readGroups: reads,
    readBatch: batches,
    // Evaluated at each call, so `groupBy` takes effect with the next load.
    groupField: () => v.parse(customTableFieldShape, { id: fieldId, name: '狀態', type: 'select' }),
    unsaved: createUnsavedRows(),
    inUse: createListInUse(),
  });
  const read = drawnGroupsReader();
  const drawn = () => read(groups.store.getState().groups);
  return {
    groups,
    reads,
    batches,
    drawn,
    groupBy: (id: number) => void (fieldId = id),
    /** The rows and the number of rows in each group. */
    outline: () =>
      drawn().map(({ key, rows, count }) => `${key}: ${rows.map(({ id }) => id).join(' ')} / ${count}`),
  };
}

test('the groups of another field are removed at once, and those of the same field stay during a read', async () => {
  const { groups, reads, outline, groupBy } = openGroups();
  void groups.load();
  await reads.at(0).answer(answerOf(group('todo', 'a')));
  void groups.load();
  expect(outline()).toEqual(['todo: a / 1']);
  groupBy(2);
  // The store is emptied before the request is answered, because field 2 differs from the field of
  // the groups on the screen.
  void groups.load();
  expect(outline()).toEqual([]);
});

test('shows the groups of the newest read, and each group reads its own further rows', async () => {
  const { groups, reads, batches, outline, drawn } = openGroups();
  const overtaken = groups.load();
  void groups.load();
  await reads.at(1).answer(answerOf(group('todo', 'a b', 27), group(null, '', 3)));
  await reads.at(0).answer(answerOf(group('gone', 'z')));
  expect(await overtaken).toEqual({ kind: 'overtaken' });
  expect(outline()).toEqual(['todo: a b / 27', 'null:  / 3']);
  // The total is the sum of the group counts, 27 + 3, and not the number of loaded rows.
  expect(groups.store.getState()).toMatchObject({ rowCount: 30, loading: false, failed: false });

  // For a hidden group, only the number of rows was sent. They are read when it is shown.
  const [todo] = drawn();
  void groups.openGroup(EMPTY_GROUP_TOKEN);
  // The request is not sent at once, because `openGroup` first waits until no first rows of the
  // group are being read.
  await expect.poll(() => batches.calls.length).toBe(1);
  await batches.at(0).answer(group(null, 'x y w'));
  expect(batches.at(0).args).toEqual([EMPTY_GROUP_TOKEN, 0]);
  expect(outline()).toEqual(['todo: a b / 27', 'null: x y w / 3']);
  // The other group keeps its object, so it is not drawn again.
  expect(drawn()[0]).toBe(todo);
  expect(drawn()).toBe(drawn());
});

test('a row that is created while the groups are read stays, and a late response restores no old figures', async () => {
  const { groups, reads, outline } = openGroups();
  void groups.load();
  await reads.at(0).answer(answerOf(group('todo', 'a')));

  void groups.reread();
  // This goes straight to the list of the group, between the two rereads. The first was sent
  // before the row existed and the second after it, so the response to the second decides whether
  // the row stays.
  groups.groupOf(TODO)!.batches.addCreated(row('created'));
  void groups.reread();
  await reads.at(2).answer(answerOf(group('todo', 'created a')));
  // The older response is ignored as a whole: its group "new" does not appear, and its figure of 1
  // does not replace the 2.
  await reads.at(1).answer(answerOf(group('todo', 'a'), group('new', 'b')));
  expect(outline()).toEqual(['todo: created a / 2']);
  expect(groups.store.getState()).toMatchObject({
    rowCount: 2,
    figures: { [TODO]: { title: { value: 2 } } },
  });

  // The row was moved into a group that was not shown before.
  void groups.reread();
  await reads.at(-1).answer(answerOf(group('todo', 'a'), group('done', 'created')));
  expect(outline()).toEqual(['todo: a / 1', 'done: created / 1']);

  void groups.reread();
  // A failed reread keeps the groups and their counts but sets `failed`, even though it ran in the
  // background.
  await reads.at(-1).fail();
  expect(outline()).toEqual(['todo: a / 1', 'done: created / 1']);
  expect(groups.store.getState().failed).toBe(true);
});
