/*
 * Checks the stores of the dataset page without rendering: which view is picked, when lists and
 * rows are read, and what happens to an open row. `openDataset` provides a page with one view on a
 * test site, and tests count the requests that reached the site. Where the order matters,
 * `site.hold` keeps a response back, so that the test can act between a request and its answer.
 * `site.disturb` makes a request fail instead.
 */
import { rowEndpoints } from '@velmora/core/custom-data/row/row-endpoints';
import { rowsListEndpoints } from '@velmora/core/custom-data/rows-list/rows-list-endpoints';
import { tableEndpoints } from '@velmora/core/custom-table/table/table-endpoints';
import { GRID_WORDS } from '@velmora/core/dataset/grid-words';
import { deleteView, saveView } from '@velmora/core/table-view/view-requests';
import { openDataset } from '@velmora/test-kit/custom-data/open-dataset';
import { expect, test } from 'vitest';
import type { DatasetStores } from '../dataset-stores';
import { createPageLists } from '../../table-view/page-lists';
import { createNewRowRequestOn } from '../../table-view/new-row-request';
import { afterDatasetViewDeleted, afterDatasetViewSaved } from './saved-dataset-view';

/**
 * Null if no dialog is open. A new row that was not saved yet is an object whose `id` is null.
 */
const openRow = ({ rowBox }: DatasetStores) => rowBox.store.getState().row;

test('a link waits for the rows of its own view, and only a selection by the person changes the address', async () => {
  const { stores, site, viewId, tableId } = await openDataset({ rows: 1 });
  const other = site.services.customData.makeView({ kind: 'dataset', tableId, name: '另一個' });
  // The view was made on the site, so the lists of the page have to be read again before they know
  // it.
  await stores.lists.reload();
  const { pickedView } = stores;
  const reads = () => site.askedFor(rowsListEndpoints.rows).length;
  const before = [pickedView.store.getState().selects, reads()];
  await pickedView.show(viewId);
  // The view is already shown, so `show` neither reads rows nor counts a selection.
  expect([pickedView.store.getState().selects, reads()]).toEqual(before);

  const ended: string[] = [];
  // Asked before the view is picked, so this call waits for the next read of rows and then follows
  // that read to its end.
  void pickedView.shown(other).then(() => ended.push('other'));
  const held = site.hold(rowsListEndpoints.rows);
  void pickedView.show(other);
  await held.arrived();
  expect(ended).toEqual([]);
  // The other view is shown by now, so this call is kept until rows are read again. Releasing the
  // held response does not settle it.
  void pickedView.shown(viewId).then(() => ended.push('left'));
  held.release();
  await expect.poll(() => ended).toEqual(['other']);
  await pickedView.select(other);
  // `select` reads the rows even of the shown view, and that read is for another view than the
  // waiting call wants, which ends it. `show` did not count, so the 2 is the selection at the
  // opening plus this one.
  expect([ended, pickedView.store.getState().selects]).toEqual([['other', 'left'], 2]);
});

test('the next visit reads the tables again if a view needs a missing one, or if they were read offline', async () => {
  const { stores, site, http } = await openDataset({ rows: 1 });
  const { queryClient, tableList } = stores;
  const reads = () => site.askedFor(tableEndpoints.list).length;
  // Each visit gets its own page lists over the same query client and table list, so what an
  // earlier visit has read is still there.
  const visit = (isOnline: boolean) =>
    createPageLists({ kind: 'dataset', http, queryClient, tableList, isOnline: () => isOnline });
  await visit(true).ensureLoaded();
  // The count stays 1 because the tables of the first visit are used again.
  expect(reads()).toBe(1);

  const { tableId } = site.services.customData.makeTable({ name: '新表', views: ['dataset'] });
  const next = visit(true);
  // Two calls at the same time share one read, so the count goes from 1 to 2 and not to 3.
  await Promise.all([next.ensureLoaded(), next.ensureLoaded()]);
  expect([next.tableOf(tableId)?.name, reads()]).toEqual(['新表', 2]);

  const offline = visit(false);
  const stop = site.disturb({ path: tableEndpoints.list.path, cut: true });
  await expect(offline.ensureLoaded()).rejects.toThrow();
  stop();
  await offline.ensureLoaded();
  offline.leave();
  // Leaving a visit that read its lists offline marks the tables as not loaded, so the next visit
  // reads them again.
  expect([reads(), tableList.getState().loaded]).toEqual([3, false]);
});

test('a save or a delete in the settings of the view updates the page', async () => {
  const { stores, http, viewId, titles } = await openDataset({ rows: [{ title: '甲' }] });
  const { view } = stores.picked();
  const saved = await saveView(http, 'dataset', viewId, { name: '新名', hidden_columns: ['title'] });
  // With no opened table and unchanged rows, nothing is read again. The new name and the hidden
  // column come from the saved view that is put in the list.
  await afterDatasetViewSaved(stores, saved, null, false);
  expect(stores.picked().view!.name).toBe('新名');
  expect(stores.picked().columns.map(({ id }) => id)).not.toContain('title');

  await deleteView(http, 'dataset', viewId);
  afterDatasetViewDeleted(stores, view!);
  // Checked without waiting. `show(null)` deselects the view before its first pause, so the page
  // is already empty when the call returns.
  expect([stores.picked().view, titles(), stores.lists.lists(viewId)]).toEqual([null, [], false]);
});

test('a deleted view disappears even if the tables cannot be read, and its open row stays', async () => {
  const { stores, site, http, viewId, titles } = await openDataset({ rows: [{ title: '甲' }] });
  stores.pressRow(stores.rows.store.getState().rows[0]!);
  await deleteView(http, 'dataset', viewId);
  // The list of views can still be read, and it no longer has the deleted view. That is enough for
  // `rereadLists` to deselect it, although it reports a failed read.
  site.disturb({ path: tableEndpoints.list.path, answer: { status: 500 } });
  await stores.pickedView.rereadLists();
  expect([stores.picked().view, titles(), openRow(stores)?.title]).toEqual([null, [], '甲']);
});

test('a new row from the menu waits for open dialogs, and is created in 一般 of a view that allows it', async () => {
  const { stores, warnings } = await openDataset({ rows: 1 });
  const request = createNewRowRequestOn(stores, {
    settling: () => false,
    warn: (line) => warnings.push(line),
  });
  // Starts in another state, so the last check can tell that the request has switched the page to
  // `rows`.
  stores.rowState.getState().pick('archive');
  stores.openBoxes.setState({ newViewBox: true });
  request.getState().ask();
  // The lists are loaded first, so the open dialog is the remaining reason why no row is created
  // yet.
  await expect.poll(() => request.getState().listsLoaded).toBe(true);
  expect(openRow(stores)).toBeNull();
  stores.openBoxes.setState({ newViewBox: false });
  // Closing the dialog does not create the row by itself here. The request is still pending, and
  // `settle` carries it out.
  request.getState().settle();
  expect([openRow(stores)?.id, stores.rowState.getState().picked]).toEqual([null, 'rows']);

  stores.rowBox.closeForOthers();
  // Without a view there is no table for the row, so the next request ends in a warning.
  await stores.pickedView.select(null);
  request.getState().ask();
  await expect.poll(() => warnings).toEqual([GRID_WORDS.noView]);
});

test('a linked row does not open over another table that was picked while the row was read', async () => {
  const { stores, site, viewId, search, rowTitled, titles } = await openDataset({
    rows: [{ title: '甲' }, { title: '乙' }],
  });
  const other = site.services.customData.makeTable({ name: '書', views: ['dataset'] });
  await stores.lists.reload();
  const { id } = rowTitled('甲');
  // The search takes 甲 out of the grid, so its link has to read the row from the site, and that
  // read can be held.
  await search('乙');
  await expect.poll(titles).toEqual(['乙']);

  const held = site.hold(rowEndpoints.read);
  const opened = stores.rowBox.addressRow.open(id, viewId);
  await held.arrived();
  await stores.pickedView.select(other.viewIds.dataset!);
  held.release();
  expect(await opened).toBe('unread');
  // The person has moved on, so the late row is dropped. `unreadKey` stays null because this does
  // not count as a link that failed.
  expect(stores.rowBox.store.getState()).toMatchObject({ row: null, unreadKey: null });
});
