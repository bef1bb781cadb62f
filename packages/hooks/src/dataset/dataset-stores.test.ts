/*
 * Opens a dataset page on a simulated site and checks that its first view arrives with columns,
 * rows and a row count. The helper makes a table, builds the stores with an in-memory device and
 * hand-driven timers, starts the visit and selects the view. Creating the stores sends nothing by
 * itself, so the start must come before the lists are awaited, and the lists before the selection.
 */
import { QueryObserver } from '@tanstack/react-query';
import { createOneAfterAnother } from '@velmora/core/one-after-another';
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { openSite } from '@velmora/test-kit/site/open-site';
import { expect, onTestFinished, test } from 'vitest';
import { createTableListStore } from '../custom-table/table-list-store';
import { createWorkspaceQueryClient } from '../platform/workspace-query-client';
import { viewListQuery } from '../table-view/view-list';
import { createDatasetStores } from './dataset-stores';
import { startDataset } from './page/dataset-live';

/**
 * The order of these fields is the order of the columns that the test expects after the title.
 */
const FIELDS = {
  備註: { type: 'string' },
  金額: { type: 'number' },
  狀態: { type: 'select', choices: { 未付: 'orange', 已付: 'green' } },
} as const;

/** A visit of the 資料集 on a table with so many rows. */
async function openDataset(rows: number) {
  const { site, http } = await openSite({ seeds: ['customData'] });
  const made = site.services.customData.makeTable({ name: '訂單', fields: FIELDS, rows, views: ['dataset'] });
  const queryClient = createWorkspaceQueryClient();
  // The sidebar draws the list, which the cache forgets otherwise.
  onTestFinished(new QueryObserver(queryClient, viewListQuery(http, 'dataset')).subscribe(() => {}));
  const timers = createHandTimers();
  const memory = new Map<string, string>();
  const warnings: string[] = [];
  const stores = createDatasetStores({
    http,
    queryClient,
    tableList: createTableListStore(),
    memory: { read: (key) => memory.get(key) ?? null, write: (key, text) => void memory.set(key, text) },
    currentUser: { id: 'lin', name: '林怡君' },
    toast: { show: ({ title }) => warnings.push(title) },
    writesInTurn: createOneAfterAnother<string>(),
    timers,
  });
  // startDataset returns the function that ends the visit, which is run when the test finishes.
  onTestFinished(startDataset(stores));
  await stores.lists.ensureLoaded();
  const viewId = made.viewIds.dataset!;
  await stores.pickedView.select(viewId);
  const state = stores.rows.store.getState;
  return {
    ...made,
    site,
    http,
    stores,
    timers,
    warnings,
    viewId,
    state,
    // Read through a function, so that a test gets the titles of the moment and not those at
    // opening.
    titles: () => state().rows.map(({ title }) => title),
    selection: () => stores.bulk.selection.getState(),
  };
}

test('shows a view with its rows and figures', async () => {
  const { stores, state } = await openDataset(120);
  expect(stores.picked().columns.map(({ label }) => label)).toEqual(['', '標題', '備註', '金額', '狀態']);
  // The first read brings 100 of the 120 rows, so the tail still says 'more'. The next one brings
  // the remaining 20 and ends the list.
  expect([state().rows.length, state().rowCount, state().tail]).toEqual([100, 120, 'more']);
  await stores.rows.readNext();
  expect([state().rows.length, state().tail]).toEqual([120, 'ended']);
});
