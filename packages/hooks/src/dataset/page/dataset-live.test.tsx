/*
 * Mounts the live hooks of the dataset page on a seeded test site and checks what the page shows
 * after changes by others, bulk changes, filters, sorting, lost connections and a new day.
 * `openPage` builds the stores, runs the hooks in one component, selects a view and returns once
 * the page listens to the channel of its table. The tests then act on the site or the stores and
 * read the result from the stores or the last render. Most results arrive asynchronously, so they
 * are polled. Toast titles, rereads and bulk reports all end up in the one list `told`.
 */
import { rowsListEndpoints } from '@velmora/core/custom-data/rows-list/rows-list-endpoints';
import { tableChannelName } from '@velmora/core/custom-table/table/table-channel';
import { setSiteClockLead } from '@velmora/core/time/site-time';
import type { Toast } from '@velmora/core/workspace/toast';
import { useTableChangeMarkSource } from '@velmora/shell/services/use-table-change-mark-source';
import { useWorkspaceSocket } from '@velmora/shell/services/use-workspace-socket';
import { openHook } from '@velmora/test-kit/apps/open-hook';
import { useTestedViewPage } from '@velmora/test-kit/custom-data/use-tested-view-page';
import { useEffect, useState } from 'react';
import { expect, onTestFinished, test } from 'vitest';
import { useStore } from 'zustand';
import {
  SEEDED_ROWS,
  SEEDED_TABLES,
  SEEDED_VIEWS,
} from '../../../../../practice-site/src/features/custom-data/seed/seeded-tables';
import { useViewList } from '../../table-view/view-list';
import {
  useBulkProgressChannel,
  useBulkReportToast,
  useShownBulkProgress,
} from '../bulk/bulk-progress-store';
import { useSelectedCount } from '../bulk/row-selection-store';
import { createDatasetStores } from '../dataset-stores';
import {
  useColumnDirections,
  useDatasetRowFilter,
  useDatasetOrder,
  usePickedDatasetView,
} from '../use-dataset-view';
import { startDataset, useLiveDataset } from './dataset-live';

const { books } = SEEDED_TABLES;

/** The 資料集 without its components. */
async function openPage() {
  const told: string[] = [];
  // The stores are created once and ask this object at the time of a call, while the hooks get the
  // React state `online`. Both have to carry the same value, so the returned `setOnline` writes
  // both.
  const connection = { isOnline: true };
  const opened = await openHook(
    () => {
      // The toast comes after the spread, so it replaces one that the parts may bring, and its
      // titles can be read from `told`.
      const parts = { ...useTestedViewPage(), toast: { show: ({ title }: Toast) => told.push(title) } };
      const [online, setOnline] = useState(true);
      // The initializer runs for the first render and not for later ones. New stores on each
      // render would lose the picked view and the selection, and would restart the effect below.
      const [stores] = useState(() => createDatasetStores({ ...parts, isOnline: () => connection.isOnline }));
      // The effect returns what `startDataset` returns, so unmounting the hook ends the visit.
      useEffect(() => startDataset(stores), [stores]);
      useViewList('dataset');
      const { view, tableId, columns } = usePickedDatasetView(stores);
      const socket = useWorkspaceSocket();
      const sources = { marks: useTableChangeMarkSource(), socket, online };
      // Until a view is picked, `tableId` is null and the hook follows no table. The channel is
      // therefore subscribed after the selection in `openPage`.
      useLiveDataset(stores, sources, tableId, () => told.push('reread'));
      const { progress, selection } = stores.bulk;
      useBulkProgressChannel(progress, socket, 'lin');
      // Title and body are joined by a full-width colon, by which the bulk test finds the report
      // among the other lines.
      useBulkReportToast(progress, view?.id ?? null, ({ title, body }) => told.push(`${title}：${body}`));
      return {
        stores,
        columns,
        sorting: useDatasetOrder(stores),
        directions: useColumnDirections(stores),
        filter: useDatasetRowFilter(stores),
        setOnline(isOnline: boolean) {
          // The object is written before the state, so effects of the following render that ask
          // the stores already get the new answer.
          connection.isOnline = isOnline;
          setOnline(isOnline);
        },
        openRow: useStore(stores.rowBox.store, ({ row }) => row),
        ticked: useSelectedCount(selection),
        progress: useShownBulkProgress(progress, view?.id ?? null),
      };
    },
    { seed: ['customData'] },
  );
  const { result, site, connect } = opened;
  const { stores } = result.current;
  await connect();
  // The picked view and its table are looked up in these lists. Without them `tableId` would be
  // null and no channel would be joined.
  await stores.lists.ensureLoaded();
  await stores.pickedView.select(SEEDED_VIEWS.allBooks);
  // A change that is made before the page has joined the channel could go unheard, and the test
  // would then wait in vain.
  await expect.poll(() => site.live.channels()).toContain(`private-${tableChannelName(books)}`);
  // Undefined if the row is not in the grid, which the bulk test uses to see that a row has gone.
  const titleOf = (rowId: string) => stores.rows.store.getState().rows.find(({ id }) => id === rowId)?.title;
  return { ...opened, stores, told, titleOf };
}

test('the page shows what others change in its table, and keeps the selection', async () => {
  const { site, socket, result, stores, titleOf } = await openPage();
  // One row is ticked and a different one is opened, so the count of 1 at the end shows that a
  // change to the open row leaves the selection alone. `onManyChanged` would have cleared it.
  stores.bulk.selection.getState().tick(SEEDED_ROWS.maps, true);
  stores.pressRow(stores.rows.store.getState().rows.find(({ id }) => id === SEEDED_ROWS.tidalZone)!);
  // The edit goes through the services of the site and not through the stores, as a change by
  // another person would.
  await site.services.customData.edit(SEEDED_ROWS.tidalZone, { title: '潮間帶（增訂版）' });
  await expect.poll(() => titleOf(SEEDED_ROWS.tidalZone)).toBe('潮間帶（增訂版）');
  await expect.poll(() => result.current.openRow?.title).toBe('潮間帶（增訂版）');
  expect(result.current.ticked).toBe(1);

  // The fields are not updated while a dialog is open.
  const labels = () => result.current.columns.map(({ label }) => label);
  stores.openBoxes.setState({ viewBox: true });
  await site.services.customData.addFields(books, { 庫位: { type: 'string' } });
  // This later edit is the signal to wait for. Once its title is in the grid, the page is known to
  // take in changes while the dialog is open, so the absent column is not just a late one.
  await site.services.customData.edit(SEEDED_ROWS.maps, { title: '地圖' });
  await expect.poll(() => titleOf(SEEDED_ROWS.maps)).toBe('地圖');
  const reads = async () => (await site.askedFor(rowsListEndpoints.rows)).length;
  const readsBefore = await reads();
  // The cut connection makes the page read its rows again. Even that read must not bring the new
  // field in while the dialog is open.
  await site.live.cut();
  (await socket.ready()).resume();
  await expect.poll(reads).toBeGreaterThan(readsBefore);
  expect(labels()).not.toContain('庫位');
  // Closing the dialog is enough for the held field to appear. Nothing else is changed on the
  // site.
  stores.openBoxes.setState({ viewBox: false });
  await expect.poll(labels).toContain('庫位');
});

test('a Bulk Change shows its progress and result, and clears the selection, however the site names its events', async () => {
  const { result, site, stores, told, titleOf } = await openPage();
  await site.settings.otherNames(['bulk-change.progress', 'bulk-change.finished']);
  // The totals are collected by a subscription because the progress is shown for a short time and
  // a poll could miss it. An empty list adds nothing, so `seen[0]` is the first total that was
  // reported.
  const seen: number[] = [];
  stores.bulk.progress.subscribe(({ list }) => seen.push(...list.map(({ total }) => total)));
  stores.bulk.selection.getState().tick(SEEDED_ROWS.maps, true);
  // `picked()` is not null here because a row was ticked just before.
  expect(await stores.bulk.sender.start(stores.bulk.picked()!, 'trash')).toEqual({ ok: true });
  await expect.poll(() => told.find((line) => line.includes('：'))).toBe('丟到垃圾桶完成：已處理 1 列。');
  await expect.poll(() => titleOf(SEEDED_ROWS.maps)).toBeUndefined();
  await expect.poll(() => result.current.ticked).toBe(0);
  // One ticked row gives a first total of 1, and after the finish no progress is left on the page.
  expect([seen[0], result.current.progress]).toEqual([1, null]);
});

test('the 篩選 menu filters the rows, the header shows the sort direction, and a finished import is counted', async () => {
  const { result, stores, site } = await openPage();
  const count = () => stores.rows.store.getState().rowCount;
  const all = count()!;
  result.current.filter.tabs[0]!.onSet('title', {
    kind: 'text',
    fieldType: 'title',
    contains: '地圖',
  });
  // Compared with the count before and not with a fixed number, so the test does not depend on how
  // many seeded titles match.
  await expect.poll(count).toBeLessThan(all);
  await expect.poll(() => result.current.filter.count).toBe(1);
  result.current.filter.clearAll();
  await expect.poll(count).toBe(all);

  stores.pressOrder('title');
  await expect.poll(() => [...result.current.directions]).toEqual([['title', 'asc']]);

  const channel = `private-${tableChannelName(books)}`;
  // `broadcast` is given the channel name without its prefix. The event has an arbitrary name and
  // reports a failed import, and the count still reaches 1.
  await site.live.broadcast(channel.replace('private-', ''), 'a-name-of-the-site', {
    succeeded: false,
  });
  await expect.poll(() => stores.importCount.getState().count).toBe(1);
});

test('the groups disappear without a connection, and the rows are read again when it returns and on a new day', async () => {
  const { result, stores, site, titleOf } = await openPage();
  const isGrouped = () => stores.rows.store.getState().isGrouped;
  const rowCount = () => stores.rows.store.getState().rowCount;
  const { groupOffers } = result.current.sorting;
  // The current grouping is spread first, so its other settings stay and just the field changes.
  stores.sort.setGrouping({ ...stores.sort.grouping(), field: groupOffers[0]!.key });
  await expect.poll(() => [isGrouped(), rowCount()]).toEqual([true, 7]);
  result.current.setOnline(false);
  // The row count is 7 with and without groups, so going offline takes away the grouping but no
  // rows.
  await expect.poll(() => [isGrouped(), rowCount()]).toEqual([false, 7]);

  // The sync is paused before the edit, so the new title has to come from the read that follows
  // the return of the connection.
  await site.sync.pause();
  await site.services.customData.edit(SEEDED_ROWS.maps, { title: '地圖' });
  result.current.setOnline(true);
  await expect.poll(() => [isGrouped(), titleOf(SEEDED_ROWS.maps)]).toEqual([true, '地圖']);

  await site.services.customData.edit(SEEDED_ROWS.maps, { title: '海圖' });
  // Registered before the clock is moved, so the lead is reset even if the last poll fails. It is
  // held outside the page and would otherwise reach later tests.
  onTestFinished(() => setSiteClockLead(0));
  // 24 × 3,600,000 ms is 86,400,000 ms, exactly one day, so the date changes whatever the time of
  // the test is.
  setSiteClockLead(24 * 3_600_000);
  // The focus event gives the page an occasion to notice the new day. The sync is still paused, so
  // the title cannot come from a live change.
  window.dispatchEvent(new Event('focus'));
  await expect.poll(() => titleOf(SEEDED_ROWS.maps)).toBe('海圖');
});
