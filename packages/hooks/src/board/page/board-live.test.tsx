/*
 * Runs the hooks of the board page together against the practice site, without rendering its
 * components. The opened hook returns the stores, the shown views, the filter, the order and the
 * frame state, and the tests change something on the site or in the stores and poll until the
 * hooks show it. A test has to call `settle` before the cards are read for the first time.
 */
import { useTableChangeMarkSource } from '@velmora/shell/services/use-table-change-mark-source';
import { useWorkspaceSocket } from '@velmora/shell/services/use-workspace-socket';
import { openHook } from '@velmora/test-kit/apps/open-hook';
import { nextFrames } from '@velmora/test-kit/next-frames';
import { useTestedViewPage } from '@velmora/test-kit/custom-data/use-tested-view-page';
import { useEffect, useState } from 'react';
import { expect, test } from 'vitest';
import { useStore } from 'zustand';
import {
  SEEDED_ROWS,
  SEEDED_TABLES,
  SEEDED_VIEWS,
} from '../../../../../practice-site/src/features/custom-data/seed/seeded-tables';
import { createBoardStores } from '../board-stores';
import {
  useBoardFrameState,
  useBoardGrouped,
  useBoardRowFilter,
  useBoardOrder,
  useShownBoards,
} from '../use-board';
import { startBoard, useFirstCards, useLiveBoard } from './board-live';

const LIN = { id: 'lin', name: '林怡君' };

/** The 看板 without its components. */
async function openPage() {
  // The stores ask this object whether the site can be reached, while the live hook gets the React
  // state `online`. `setOnline` below changes both, as otherwise the two would disagree.
  const connection = { isOnline: true };
  const opened = await openHook(
    () => {
      const parts = { ...useTestedViewPage(), isOnline: () => connection.isOnline };
      const [online, setOnline] = useState(true);
      const [settling, setSettling] = useState(true);
      const [stores] = useState(() => createBoardStores(parts));
      // React runs the function that `startBoard` returns when the hook is unmounted, which ends
      // the visit.
      useEffect(() => startBoard(stores), [stores]);
      useFirstCards(stores, settling);
      const views = useShownBoards(stores);
      const tableIds = views.map((view) => view.custom_table_id);
      const sources = { marks: useTableChangeMarkSource(), socket: useWorkspaceSocket(), online };
      useLiveBoard(stores, sources, tableIds, () => {});
      const filter = useBoardRowFilter(stores, LIN);
      return {
        stores,
        views,
        filter,
        // While `settling` is true, `useFirstCards` reads nothing.
        settle: () => setSettling(false),
        setOnline(isOnline: boolean) {
          connection.isOnline = isOnline;
          setOnline(isOnline);
        },
        grouped: useBoardGrouped(stores),
        sorting: useBoardOrder(stores),
        openRow: useStore(stores.rowBox.store, ({ row }) => row),
        frame: useBoardFrameState(stores, { settling, filterCount: filter.count }),
      };
    },
    { seed: ['customData'] },
  );
  await opened.connect();
  const { stores } = opened.result.current;
  return {
    ...opened,
    stores,
    // Looks in the store at the time of the call, so a poll sees rows that arrived later.
    rowOf: (rowId: string) => stores.cards.store.getState().rows.find(({ id }) => id === rowId),
  };
}

test('the board shows the cards of all views as soon as its address was applied, and is updated when others change something', async () => {
  const { result, site, stores, rowOf } = await openPage();
  await expect.poll(() => result.current.frame.viewsForNewRows.length).toBe(2);
  // The views are known by now, but the address was not applied yet, so the board must still wait
  // without cards.
  expect(stores.cards.store.getState()).toMatchObject({ rows: [], loadingFirst: true });
  result.current.settle();
  await expect.poll(() => rowOf(SEEDED_ROWS.tidalZone)?.board_titles).toBeDefined();
  expect(result.current.frame).toMatchObject({ mayAddNote: true, readFailed: null, blockedBy: null });
  await expect.poll(() => result.current.frame.loading).toBe(false);

  // The row is opened before the edit, so the next poll shows that a change by others also reaches
  // the open dialog.
  stores.rowBox.open(rowOf(SEEDED_ROWS.tidalZone)!, result.current.views[0]!);
  await site.services.customData.edit(SEEDED_ROWS.tidalZone, { title: '潮間帶（增訂版）' });
  await expect.poll(() => result.current.openRow?.title).toBe('潮間帶（增訂版）');
  const { rows } = stores.cards.store.getState();
  // A card from a second table shows that changes are followed in more than one of the shown
  // tables.
  const ofOtherTable = rows.find((row) => row.custom_table_id === SEEDED_TABLES.events)!.id;
  await site.services.customData.edit(ofOtherTable, { title: '別人改的' });
  await expect.poll(() => rowOf(ofOtherTable)?.title).toBe('別人改的');
});

test('the columns disappear without a connection and return with it, and a message says if a filter leaves no cards', async () => {
  const { result, stores } = await openPage();
  await stores.lists.ensureLoaded();
  result.current.settle();
  // Grouping needs exactly one selected view.
  stores.pick.getState().setViewFilter(SEEDED_VIEWS.picks);
  await expect.poll(() => result.current.sorting.groupOffers.length).toBeGreaterThan(0);
  const { grouping, groupOffers } = result.current.sorting;
  stores.sort.setGrouping({ ...grouping, field: groupOffers[0]!.key });
  await expect.poll(() => result.current.grouped).toBe(true);
  result.current.setOnline(false);
  await expect.poll(() => result.current.grouped).toBe(false);
  result.current.setOnline(true);
  await expect.poll(() => result.current.grouped).toBe(true);

  // Spreading `grouping` keeps its other settings and removes just the field, so the filter is
  // tested on ungrouped cards.
  stores.sort.setGrouping({ ...grouping, field: null });
  result.current.filter.tabs[0]!.onSet('title', { kind: 'text', fieldType: 'title', contains: '沒有這本書' });
  await expect.poll(() => result.current.frame.filterLeftNothing).toBe(true);
  result.current.setOnline(false);
  // The value is already true, so a poll would pass at once. Waiting for frames gives a wrong
  // update the time to appear.
  await nextFrames();
  expect(result.current.frame.filterLeftNothing).toBe(true);
  result.current.setOnline(true);
  result.current.filter.clearAll();
  await expect.poll(() => stores.cards.store.getState().rows.length).toBeGreaterThan(0);
});
