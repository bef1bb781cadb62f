/*
 * Runs the row list of the grid against the site of the test kit and checks what stays on the
 * screen while reads overlap, fail or are repeated. Each test opens its own dataset, acts through
 * `stores` as the person at the grid or through `site` as somebody else, and then compares the
 * list. Some responses are held or made to fail, so the order of steps matters: a held request
 * must have arrived before the competing step begins.
 */
import { rowsListEndpoints } from '@velmora/core/custom-data/rows-list/rows-list-endpoints';
import { saveFieldValues } from '@velmora/core/custom-data/row/row-requests';
import { openDataset } from '@velmora/test-kit/custom-data/open-dataset';
import { expect, test } from 'vitest';
import { drawnGroupsReader } from '../../custom-data/rows-list/drawn-groups';

test('reading again keeps the length of the list, the position of new rows, and the objects of unchanged ones', async () => {
  const { stores, site, tableId, rowIds, list } = await openDataset({ rows: 250 });
  // Holds the second batch on its way back, so that the reread starts while `readNext` is still
  // waiting.
  const later = site.hold(rowsListEndpoints.rows, { at: 'response' });
  void stores.rows.readNext();
  await later.arrived();
  site.services.customData.addRow(tableId, { title: '最上面' });
  site.services.customData.edit(rowIds[240]!, { title: '改過' });
  const { rows: before } = list();
  const reread = stores.rows.rereadLoaded();
  later.release();
  expect(await reread).toBe('answered');

  const { rows, rowCount } = list();
  // The list has two batches of 100 although one row was added, and the set of ids proves that no
  // row is in it twice after the shift by one.
  expect([rows.length, new Set(rows.map(({ id }) => id)).size, rowCount]).toEqual([200, 200, 251]);
  // The rows of the second batch are missing from `before` too, so only the first two differences
  // are compared.
  const changed = rows.filter((row) => !before.includes(row)).slice(0, 2);
  expect(changed.map(({ title }) => title)).toEqual(['最上面', '改過']);

  // The last batch brings the remaining 51 rows, 200 + 51 = 251, which ends the list.
  await stores.rows.readNext();
  expect([list().rows.length, list().tail]).toEqual([251, 'ended']);
  const held = list().rows;
  await stores.rows.rereadLoaded();
  // `toBe` compares the array itself: a reread that finds no change must not replace it.
  expect(list().rows).toBe(held);
});

test('another search or order makes another list, but changes by others and collapsed groups do not', async () => {
  const { stores, site, tableId } = await openDataset({ rows: 3 });
  const field = String(stores.picked().table!.fields[2]!.id);
  let lists = 0;
  // Counts how often the list is taken for another one. The number is never reset, so each
  // expectation below includes the earlier steps.
  stores.shownList.onOther(() => lists++);
  const listsAfter = async (change: () => unknown) => {
    change();
    await stores.rows.load();
    return lists;
  };
  expect(await listsAfter(() => site.services.customData.addRow(tableId, { title: '別人的' }))).toBe(0);
  expect(await listsAfter(() => stores.pressOrder('title'))).toBe(1);
  expect(await listsAfter(() => stores.sort.setGrouping({ ...stores.sort.grouping(), field }))).toBe(2);
  // Folding is left out of what tells two lists apart, so the count stays at 2.
  const [group] = stores.groups.store.getState().groups;
  expect(await listsAfter(() => stores.toggleFoldedGroup(group!.token))).toBe(2);
});

test('the rows of one view are never shown for another, whatever happens to its read', async () => {
  const { stores, site, tableId, list, titles } = await openDataset({ rows: [{ title: '甲' }] });
  const other = site.services.customData.makeView({ kind: 'dataset', tableId, name: '另一個' });
  await stores.lists.reload();
  // Only the first view is grouped. This shows later that its grouping is not carried over to the
  // other view.
  stores.sort.setGrouping({ ...stores.sort.grouping(), field: String(stores.picked().table!.fields[2]!.id) });
  await expect.poll(titles).toEqual(['甲']);
  expect(list().isGrouped).toBe(true);

  const stop = site.disturb({ path: '/custom-data/api/rows*', answer: { status: 500 } });
  const shown = stores.pickedView.select(other);
  // Checked before the selection is awaited: the old rows must go at once, not when the new read
  // ends.
  expect(titles()).toEqual([]);
  await shown;
  expect([titles(), list().tail, stores.errorLine.store.getState().says]).toEqual([[], 'failed', 'read']);
  // The failure lasts until `stop` is called, so the retry can succeed only after it.
  stop();
  await stores.rows.retry();
  expect([titles(), list().isGrouped, stores.errorLine.store.getState().text]).toEqual([['甲'], false, '']);
});

test('if a search cannot be read, the former rows do not look like its result, but a failed change of the order keeps them', async () => {
  const { stores, site, list, titles, search } = await openDataset({
    rows: [{ title: '乙' }, { title: '甲' }],
  });
  // Fails a single request, so the `retry` that follows each failure gets a real answer.
  const fail = () => site.disturb({ path: rowsListEndpoints.rows.path, answer: { status: 500 }, times: 1 });
  fail();
  stores.pressOrder('title');
  await expect.poll(() => list().readFailed).not.toBe('');
  // Another order asks for the same rows, so both stay on the screen although the read failed.
  expect(titles()).toHaveLength(2);
  await stores.rows.retry();

  fail();
  await search('乙');
  // Another search asks for different rows. Keeping the old ones would present them as matches, so
  // the list is emptied.
  await expect.poll(() => [list().readFailed !== '', list().tail, titles()]).toEqual([true, 'failed', []]);
  await stores.rows.retry();
  expect([titles(), stores.errorLine.store.getState().text]).toEqual([['乙'], '']);
});

test('the response of a background read that began before a save does not revert it', async () => {
  const { stores, site, http, fieldIds, rowIds, list } = await openDataset({ rows: 3 });
  const [rowId] = rowIds as [string];
  const stale = site.hold(rowsListEndpoints.rows, { at: 'response' });
  const reread = stores.rows.rereadLoaded();
  // Without this wait the save could reach the site first, and the held response would already
  // contain the new value.
  await stale.arrived();
  stores.rows.change.replace(await saveFieldValues(http, rowId, { [fieldIds.備註!]: '新的' }));
  stale.release();
  await reread;
  expect(list().rows.find(({ id }) => id === rowId)!.field_values[fieldIds.備註!]).toBe('新的');
});

test('rows are shown in groups, move between them, and become one list without a connection', async () => {
  const { stores, site, fieldIds, list, titles, rowTitled, connection } = await openDataset({
    rows: [
      ...Array.from({ length: 30 }, (_, at) => ({ title: `未付 ${at}`, values: { 狀態: '未付' } })),
      { title: '已付 0', values: { 狀態: '已付' } },
      { title: '沒填' },
    ],
  });
  const status = String(fieldIds.狀態);
  const read = drawnGroupsReader();
  const groups = () => read(stores.groups.store.getState().groups);
  // Pairs the number of rows a group has with the number loaded from it. [30, 25] means that five
  // rows of the group are still unread.
  const counts = () => groups().map(({ count, rows }) => [count, rows.length]);
  stores.sort.setGrouping({ ...stores.sort.grouping(), field: status });
  await expect.poll(counts).toEqual([
    [30, 25],
    [1, 1],
    [1, 1],
  ]);
  const [unpaid, paid] = groups() as readonly [{ token: string }, { token: string }, unknown];
  await stores.groups.more(unpaid.token);
  // The five missing rows were added to the 25 + 1 + 1 loaded ones, which gives 32.
  expect({ rows: list().rows.length, rowCount: list().rowCount }).toEqual({ rows: 32, rowCount: 32 });

  // A value that is changed in its cell moves the row to another group, and the groups keep their number of rows.
  stores.cellSaves.cell(rowTitled('沒填'), fieldIds.狀態!, 'c2');
  // The emptied group stays in place with [0, 0], and the total is still 30 + 2 + 0 = 32.
  await expect.poll(counts).toEqual([
    [30, 30],
    [2, 2],
    [0, 0],
  ]);

  // Selecting with Shift never includes the rows of a collapsed or hidden group.
  for (const shut of [stores.toggleFoldedGroup, stores.toggleHiddenGroup]) {
    expect(stores.rowsOnScreen()).toHaveLength(32);
    shut(paid.token);
    // The two rows of the shut group drop out, which leaves the 30 whose titles begin with 未付.
    expect(stores.rowsOnScreen()).toEqual(
      list()
        .rows.filter(({ title }) => title?.startsWith('未付'))
        .map(({ id }) => id),
    );
    // Toggles the group back, so the next round starts again with 32 rows.
    shut(paid.token);
  }

  stores.toggleHiddenGroup(paid.token);
  await stores.rows.load();
  // A hidden group keeps its count, but its rows are not read.
  expect(counts()[1]).toEqual([2, 0]);
  stores.toggleHiddenGroup(paid.token);
  // Polls because showing the group again has to read its rows first.
  await expect.poll(() => counts()[1]).toEqual([2, 2]);

  await stores.rows.change.takeOff(rowTitled('已付 0').id, (id) =>
    Promise.resolve(site.tables.customRows.patch(id, { trashedAt: site.time() })),
  );
  // Both the group and the whole list count one row less: 2 becomes 1, and 32 becomes 31.
  expect([counts()[1], list().rowCount]).toEqual([[1, 1], 31]);

  connection.isOnline = false;
  await stores.rows.load();
  // Offline, the rows remain available as one ungrouped list, without the row that was taken off.
  expect([list().isGrouped, titles().length]).toEqual([false, 31]);
});

test('further rows are read with the search words with which the list was begun', async () => {
  const { stores, site, list, search } = await openDataset({
    rows: Array.from({ length: 150 }, (_, at) => ({ title: at < 120 ? `潮 ${at}` : `山 ${at}` })),
  });
  await search('潮');
  await expect.poll(() => list().rowCount).toBe(120);
  // Changes the words while the list of 潮 is still shown with 100 of its 120 rows.
  stores.search.getState().typed('山');
  await stores.rows.readNext();
  expect(list().rows.length).toBe(120);
  // With the new words, offset 100 would point into another result, and rows of two searches would
  // be mixed in one list.
  expect(site.askedFor(rowsListEndpoints.rows).at(-1)!.query).toMatchObject({ search: '潮', offset: '100' });
});
