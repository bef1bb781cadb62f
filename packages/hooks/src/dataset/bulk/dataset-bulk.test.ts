/*
 * Runs the selection and the sender of bulk changes against a simulated site, to show that a
 * change reaches only rows whose number the person could know. The tests select rows through
 * `selection()`, take a snapshot with `picked()` and pass it to `sender.start`, which counts again
 * before it sends anything if all matching rows are selected. Rows that are patched or added
 * directly on the site play the part of changes by others, and `rereadLoaded()` brings them to the
 * page.
 */
import { rowsListEndpoints } from '@velmora/core/custom-data/rows-list/rows-list-endpoints';
import { startBulkChangeEndpoint } from '@velmora/core/dataset/bulk-change/bulk-change-endpoint';
import { selectedCount, selectAllState } from '@velmora/core/dataset/selection/row-selection';
import { openDataset } from '@velmora/test-kit/custom-data/open-dataset';
import { expect, test } from 'vitest';
import { shownCountOf } from './bulk-change-sender';

const TRASH = ['潮汐', '潮間帶', '退潮', '燈塔', '海圖', '船歌', '漁港', '鹽田', '沙洲', '防波堤'];

/**
 * Opens a table of 12 rows, 10 of them in the trash, and waits until the trash is loaded, because
 * all matching rows can only be selected once their number is known. `left` counts the stored rows
 * of both Row States, so deleting the whole trash leaves 2.
 */
async function openTrash() {
  const opened = await openDataset({
    rows: [
      ...TRASH.map((title) => ({ title, trashedAt: '2026-07-01T00:00:00Z' })),
      { title: '留著' },
      { title: '也留著' },
    ],
  });
  const { stores, selection, tableId, site } = opened;
  const pickState = async (state: 'rows' | 'trash') => {
    stores.rowState.getState().pick(state);
    await stores.rows.load();
  };
  await pickState('trash');
  return {
    ...opened,
    pickState,
    count: () => selectedCount(selection().selection, selection().rowCount),
    left: () => site.tables.customRows.where({ tableId }).length,
  };
}

test('永久刪除 never deletes rows that the person has not seen, also while a cleared search still shows its rows', async () => {
  const { stores, site, titles, search, selection, count, left } = await openTrash();
  await search('潮');
  await expect.poll(titles).toHaveLength(3);
  selection().toggleAll();
  expect(count()).toBe(3);

  // The search is cleared. The three found rows are still shown, because the response is late.
  const held = site.hold(rowsListEndpoints.rows);
  // Asking for other rows clears the selection at once and makes `rowCount` null until the
  // response is there.
  await search('');
  await held.arrived();
  expect([titles().length, count(), selection().rowCount]).toEqual([3, 0, null]);
  // Must do nothing while `rowCount` is null. Otherwise the person would see three rows and select
  // all ten.
  selection().toggleAll();
  expect(count()).toBe(0);
  expect(stores.bulk.picked()).toBeNull();

  // The person has seen a row that they select individually.
  selection().tick(stores.rows.store.getState().rows[0]!.id, true);
  // A row that is selected by its id needs no recount, so the change starts although the response
  // is still held. One of 12 rows goes, which leaves 11.
  expect(await stores.bulk.sender.start(stores.bulk.picked()!, 'force_delete')).toEqual({ ok: true });
  await expect.poll(left).toBe(11);
  expect(site.askedFor(startBulkChangeEndpoint)).toHaveLength(1);
});

test('the selection ends with the Row State in which it was made, even if its rows are still shown for a moment', async () => {
  const { stores, site, selection, count, pickState, list } = await openTrash();
  await pickState('rows');
  const held = site.hold(rowsListEndpoints.rows);
  // Not awaited, so that a row of the old Row State can be selected between the request and its
  // response.
  const picked = pickState('trash');
  await held.arrived();
  // The request has already cleared the selection, so this row stays selected until the response
  // clears it a second time.
  selection().tick(list().rows[0]!.id, true);
  expect([count(), stores.rowState.getState().shown]).toEqual([1, 'rows']);
  held.release();
  await picked;
  expect([count(), stores.rowState.getState().shown]).toEqual([0, 'trash']);

  // Another order shows the same rows.
  selection().toggleAll();
  stores.pressOrder('title');
  // Checked before and after the response, because the request and the response can each clear the
  // selection.
  expect(count()).toBe(10);
  await expect.poll(() => list().tail).toBe('ended');
  expect(count()).toBe(10);
});

test('a question is about the rows that were selected when it was opened, and names the new number if more match', async () => {
  const { stores, site, tableId, selection, count, left } = await openTrash();
  selection().toggleAll();
  selection().tick(stores.rows.store.getState().rows[0]!.id, false);
  // The snapshot holds 10 matching rows minus the deselected one. Its `recount` goes on using the
  // selection of this moment.
  const picked = stores.bulk.picked()!;
  expect(picked.count).toBe(9);
  site.services.customData.addRow(tableId, { title: '剛丟的', trashedAt: '2026-07-02T00:00:00Z' });
  // The page reads the new row and counts it, but the question was asked before.
  await stores.rows.rereadLoaded();
  expect(count()).toBe(10);
  // `recount` now finds 11 rows in the trash, of which 10 are selected. That differs from 9, so
  // nothing is sent.
  const outcome = await stores.bulk.sender.start(picked, 'force_delete');
  expect(outcome).toMatchObject({
    ok: false,
    message: expect.stringContaining('10 列') as string,
    picked: { count: 10 },
  });
  expect([left(), site.askedFor(startBulkChangeEndpoint)]).toEqual([13, []]);

  // The snapshot does not depend on the current selection, so it can still be started. Of 13 rows
  // 10 are deleted, and the deselected one and the two outside the trash stay.
  selection().clear();
  expect(await stores.bulk.sender.start({ ...picked, count: 10 }, 'force_delete')).toEqual({ ok: true });
  await expect.poll(left).toBe(3);
});

test('a question whose rows all disappeared starts nothing, however often it is answered', async () => {
  const { stores, site, selection } = await openTrash();
  selection().toggleAll();
  let picked = { ...stores.bulk.picked()!, recount: async () => 0 };
  // The first answer is refused because 0 differs from 10. At the second, both numbers are 0, and
  // the separate check for 0 has to stop it.
  for (const _ of [1, 2]) {
    const outcome = await stores.bulk.sender.start(picked, 'force_delete');
    expect(outcome).toMatchObject({ ok: false, message: '已經沒有符合條件的資料了。', picked: { count: 0 } });
    picked = { ...picked, count: 0 };
  }
  expect(site.askedFor(startBulkChangeEndpoint)).toEqual([]);
});

test('a deselected row that a colleague restores is not subtracted from the number of rows that are deleted', async () => {
  const { stores, site, selection, count, left, rowTitled } = await openTrash();
  const { id } = rowTitled('退潮');
  // The row keeps its place while the person works in the list.
  stores.inUse.props.onPointerDownCapture();
  selection().toggleAll();
  site.tables.customRows.patch(id, { trashedAt: null });
  await stores.rows.rereadLoaded();
  // The site now counts 9 rows, already without this one, though the page still shows it.
  // Subtracting it again would give 8, so it is first added to the count: 9 + 1 - 1 = 9.
  selection().tick(id, false);

  const picked = stores.bulk.picked()!;
  expect([count(), picked.count, shownCountOf(picked)]).toEqual([9, 9, 9]);
  expect(await stores.bulk.sender.start(picked, 'force_delete')).toEqual({ ok: true });
  await expect.poll(left).toBe(3);
});

test('the question names no number if a deselected row may have left a list of which only a part is loaded', async () => {
  const { stores, site, selection } = await openDataset({ rows: 130 });
  const { id } = stores.rows.store.getState().rows[5]!;
  const shownCount = () => shownCountOf(stores.bulk.picked()!);
  selection().toggleAll();
  selection().tick(id, false);
  expect(shownCount()).toBe(129);
  site.tables.customRows.patch(id, { trashedAt: site.time() });
  await stores.rows.rereadLoaded();
  // The deselected row is not among the loaded rows, but it could also be further down, so 129 is
  // not certain.
  expect(shownCount()).toBeNull();
  while (stores.rows.store.getState().tail === 'more') await stores.rows.readNext();
  expect(shownCount()).toBe(129);
});

test('a deselected row that a new one has moved below the loaded rows is subtracted once it is loaded again', async () => {
  const { stores, site, selection, tableId } = await openDataset({ rows: 130 });
  selection().toggleAll();
  selection().tick(stores.rows.store.getState().rows.at(-1)!.id, false);
  site.services.customData.addRow(tableId, { title: '最上面' });
  await stores.rows.rereadLoaded();
  // The row must remain an exception here, because it is still in the list. Once it is loaded
  // again, 131 matching rows minus 1 give 130.
  expect(shownCountOf(stores.bulk.picked()!)).toBeNull();
  while (stores.rows.store.getState().tail === 'more') await stores.rows.readNext();
  expect(shownCountOf(stores.bulk.picked()!)).toBe(130);
});

test('selected rows can be changed if the site does not say how many there are', async () => {
  const { stores, selection } = await openDataset({ rows: 3 });
  // Makes the number of matching rows unknown. Rows selected by id are counted by themselves, so
  // the question still has its number.
  stores.rows.forgetCount();
  selection().tick(stores.rows.store.getState().rows[0]!.id, true);
  expect(stores.bulk.picked()).toMatchObject({ count: 1, isCertain: true });
});

test('rows that disappear from the list are deselected, and a row that is created here is not included', async () => {
  const { stores, site, selection, count, list, pickState, tableId } = await openTrash();
  await pickState('rows');
  const [first, second] = list().rows;
  selection().tick(first!.id, true);
  selection().tickRange(
    list().rows.map(({ id }) => id),
    second!.id,
    true,
  );
  site.tables.customRows.patch(first!.id, { trashedAt: site.time() });
  await stores.rows.rereadLoaded();
  // The whole list is loaded, so the missing first row must have left it, and its id is dropped
  // from the selection.
  expect(count()).toBe(1);

  selection().toggleAll();
  const created = site.services.customData.addRow(tableId, { title: '新的' });
  stores.rows.change.created({ ...second!, id: created, title: '新的' });
  // The new row matches too but stays unselected, so 1 of 2 rows is selected. Without the second
  // row, nothing selected remains.
  expect([count(), selectAllState(selection().selection, selection().rowCount)]).toEqual([1, 'mixed']);
  await stores.rows.change.takeOff(second!.id, () => Promise.resolve());
  expect(count()).toBe(0);
});

test('a change that is started while the site restarts begins once the site is back', async () => {
  const { stores, site, selection, left } = await openTrash();
  selection().toggleAll();
  site.disturb({ answer: { status: 503 }, times: 1 });
  // The fixed `recount` makes no request, so the single 503 is left for the start of the change.
  const picked = { ...stores.bulk.picked()!, recount: async () => TRASH.length };
  expect(await stores.bulk.sender.start(picked, 'force_delete')).toEqual({ ok: true });
  await expect.poll(left).toBe(2);
  expect(site.askedFor(startBulkChangeEndpoint)).toHaveLength(1);
});
