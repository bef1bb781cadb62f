/*
 * Checks in which group a row is shown while the site still has its old value. Requests are held
 * at the site, so a second page can be opened, or a list read again, at a known moment between the
 * change and its answer. The pages of a test share one store of unsaved rows, which carries the
 * pending change from one page to the other. Groups are compared as short texts that give the
 * count and tell whether the followed row is there.
 */
import { rowEndpoints } from '@velmora/core/custom-data/row/row-endpoints';
import { rowsListEndpoints } from '@velmora/core/custom-data/rows-list/rows-list-endpoints';
import { groupTokenOf } from '@velmora/core/custom-table/row-grouping/group-token';
import { testedViewPage } from '@velmora/test-kit/custom-data/tested-view-page';
import { openSite } from '@velmora/test-kit/site/open-site';
import { expect, onTestFinished, test } from 'vitest';
// This feature declares the type of the `customData` example data.
import type {} from '../../../../../practice-site/src/features/custom-data/feature';
import { createBoardStores } from '../../board/board-stores';
import { startBoard } from '../../board/page/board-live';
import { createDatasetStores } from '../../dataset/dataset-stores';
import { startDataset } from '../../dataset/page/dataset-live';
import { drawnGroupsReader } from '../rows-list/drawn-groups';
import type { RowGroups } from '../rows-list/row-groups';
import { groupsWith } from './shown-rows';
import { createUnsavedRows } from './unsaved-rows';

/** One person, whose 資料集 and 看板 group the same orders by their 狀態. */
async function openOrders() {
  const { site, http } = await openSite({ seeds: ['customData'] });
  const { viewIds, fieldIds, rowIds } = site.services.customData.makeTable({
    name: '訂單',
    fields: { 狀態: { type: 'select', choices: { 未付: 'orange', 已付: 'green' } } },
    rows: [
      ...Array.from({ length: 28 }, (_, at) => ({ title: `未付 ${at}`, values: { 狀態: '未付' } })),
      { title: '訂單', values: { 狀態: '未付' } },
      { title: '已付', values: { 狀態: '已付' } },
    ],
    views: ['dataset', 'board'],
  });
  const unsaved = createUnsavedRows();
  const status = fieldIds.狀態!;
  // The last but one of the 30 rows is the 29th, titled 訂單. It comes after the 28 numbered ones in
  // the same group.
  const rowId = rowIds.at(-2)!;

  /** For each group of 狀態, the number of its rows, and whether the row `rowId` is among them. */
  const columnsOf = (groups: RowGroups) => {
    const read = drawnGroupsReader();
    // Returns a function, so that `expect.poll` reads the stores and the pending patches anew on
    // each try.
    return () =>
      groupsWith(read(groups.store.getState().groups), unsaved.store.getState().patches, status).map(
        ({ count, rows }) => `${count}${rows.some(({ id }) => id === rowId) ? ' with it' : ''}`,
      );
  };
  // Every page gets the same `unsaved`. With a store of its own, a second page would know only the
  // old value from the site.
  const partsOf = (kind: 'dataset' | 'board') => ({
    ...testedViewPage(http, kind).parts,
    unsaved,
  });
  const openers = {
    async dataset() {
      const stores = createDatasetStores(partsOf('dataset'));
      const leave = startDataset(stores);
      onTestFinished(leave);
      await stores.lists.ensureLoaded();
      await stores.pickedView.select(viewIds.dataset!);
      stores.sort.setGrouping({ ...stores.sort.grouping(), field: String(status) });
      const change = (token: string | null) => {
        // The row is looked up when the change is made, so the save starts from the copy that the
        // list has at that moment.
        const row = stores.rows.store.getState().rows.find(({ id }) => id === rowId)!;
        stores.cellSaves.cell(row, status, token);
      };
      return { stores, leave, change, columns: columnsOf(stores.groups) };
    },
    async board() {
      const stores = createBoardStores(partsOf('board'));
      const leave = startBoard(stores);
      onTestFinished(leave);
      await stores.lists.ensureLoaded();
      stores.pick.getState().setViewFilter(viewIds.board!);
      stores.sort.setGrouping({ ...stores.sort.grouping(), field: String(status) });
      const change = (option: string | null) => void stores.groupMoves.move(rowId, groupTokenOf(option));
      return { stores, leave, change, columns: columnsOf(stores.groups) };
    },
  };
  /** After a test, a save would try for ever to reach the closed site, also in the later tests of this process. */
  const untilSaved = () => expect.poll(() => unsaved.store.getState().patches.size).toBe(0);
  return { site, rowId, status, untilSaved, openers };
}

/**
 * 28 numbered rows and the followed one make 29. When it moves, 29 - 1 = 28 and 1 + 1 = 2, and the
 * third group stays empty.
 */
const BEFORE = ['29 with it', '1', '0'];
const AFTER = ['28', '2 with it', '0'];

test.each([
  ['board', 'dataset'],
  ['dataset', 'board'],
  ['dataset', 'dataset'],
  ['board', 'board'],
] as const)(
  'a row whose change of group is being saved in the %s is in its new group in a %s that is opened meanwhile',
  async (from, to) => {
    const { site, openers } = await openOrders();
    const first = await openers[from]();
    await expect.poll(first.columns).toEqual(BEFORE);
    // The refused save comes first because it puts the row back, so the second round starts from
    // BEFORE again. An accepted save would leave the row in the new group.
    for (const isRefused of [true, false]) {
      const held = site.hold(rowEndpoints.saveValues);
      if (isRefused) site.disturb({ path: rowEndpoints.saveValues.path, times: 1, answer: { status: 403 } });
      first.change('c2');
      // The second page is opened only once the save has reached the site and is held there, so
      // its reads still return the old value.
      await held.arrived();
      const second = await openers[to]();
      await expect.poll(second.columns).toEqual(AFTER);

      // The next rows of a group are found although one of the first has left it, or come to it.
      const [unpaid] = second.stores.groups.store.getState().groups;
      await second.stores.groups.more(unpaid!.token);
      const { rows, tail } = unpaid!.batches.store.getState();
      // The site still has 29 rows in this group, and one of them is shown elsewhere, so 28 must
      // remain. The two counts together rule out both a skipped and a repeated row.
      expect([new Set(rows).size, rows.length, tail]).toEqual([28, 28, 'ended']);

      held.release();
      await expect.poll(second.columns).toEqual(isRefused ? BEFORE : AFTER);
      // The page must not run on into the next round. `leave` is called once more when the test
      // finishes.
      second.leave();
    }
  },
);

test('a row whose change of group is being saved is in its new group, even if it is only read with 載入更多', async () => {
  const { site, status, untilSaved, openers } = await openOrders();
  const [unpaid, paid] = ['c1', 'c2'].map(groupTokenOf);
  const first = await openers.dataset();
  await expect.poll(first.columns).toEqual(BEFORE);
  // The last row of the group is not in its first batch, so the first page has to read further
  // before it can change that row.
  await first.stores.groups.more(unpaid!);
  const last = first.stores.groups.groupOf(unpaid!)!.batches.store.getState().rows.at(-1)!;
  const held = site.hold(rowEndpoints.saveValues);
  first.stores.cellSaves.cell(last, status, 'c2');
  await held.arrived();

  const { stores, columns } = await openers.dataset();
  // The counts are still the old ones, because the second page has not read the changed row yet
  // and so cannot tell which group it left.
  await expect.poll(columns).toEqual(BEFORE);
  await stores.groups.more(unpaid!);
  expect(columns()).toEqual(['28 with it', '2', '0']);
  // Looks into the batches themselves, without the patches that `columns` applies. The row must
  // really have been moved there, and a copy left in the old group would add a second token.
  const groupsWithLast = ({ groups }: typeof stores) =>
    groups.store
      .getState()
      .groups.filter(({ batches }) => batches.store.getState().rows.some(({ id }) => id === last.id))
      .map(({ token }) => token);
  expect(groupsWithLast(stores)).toEqual([paid]);

  // The row also stays in its new group when the lists are read again before the site has saved the change.
  for (const opened of [first.stores, stores]) {
    // The save is still held, so this read returns the row with its old value.
    await opened.rows.rereadLoaded();
    expect(groupsWithLast(opened)).toEqual([paid]);
  }
  expect(columns()).toEqual(['28 with it', '2', '0']);
  held.release();
  await untilSaved();
});

test('a row that is changed in its group stays there while somebody works in the list', async () => {
  const { site, untilSaved, openers } = await openOrders();
  const { stores, change, columns } = await openers.dataset();
  await expect.poll(columns).toEqual(BEFORE);
  const held = site.hold(rowEndpoints.saveValues);
  // As long as a dialog is open, the person works in the list, however slow the computer is.
  stores.inUse.setOpen(true);
  change('c2');
  await stores.rows.rereadLoaded();
  // The counts already follow the change, 29 - 1 = 28 and 1 + 1 = 2, while the row itself is still
  // drawn in its old group.
  expect(columns()).toEqual(['28 with it', '2', '0']);

  // After these two calls the same reread moves the row, although its save is still held.
  stores.inUse.setOpen(false);
  stores.inUse.release();
  await stores.rows.rereadLoaded();
  expect(columns()).toEqual(AFTER);
  held.release();
  await untilSaved();
});

test.each([200, 403])(
  'archived rows that are read while a change of a group ends with %s are shown as archived',
  async (status) => {
    const { site, untilSaved, openers } = await openOrders();
    const { stores, change, columns } = await openers.dataset();
    await expect.poll(columns).toEqual(BEFORE);
    const save = site.hold(rowEndpoints.saveValues);
    if (status === 403) site.disturb({ path: rowEndpoints.saveValues.path, times: 1, answer: { status } });
    change('c2');
    await save.arrived();
    await expect.poll(columns).toEqual(AFTER);

    // The read is held as well, so that the save ends between the request for the archived rows
    // and their answer. Without this order the answer could arrive while the patch still exists.
    const read = site.hold(rowsListEndpoints.groups);
    stores.rowState.getState().pick('archive');
    const loaded = stores.rows.load();
    await read.arrived();
    save.release();
    await untilSaved();
    read.release();
    await loaded;
    // No order is archived. If the end of the save put its row back into the new list, one of the
    // groups would not be empty.
    await expect.poll(columns).toEqual(['0', '0', '0']);
    await expect.poll(() => stores.rowState.getState().shown).toBe('archive');
  },
);
