import { createDatasetStores } from '@velmora/hooks/dataset/dataset-stores';
import { startDataset } from '@velmora/hooks/dataset/page/dataset-live';
import { onTestFinished } from 'vitest';
import type { NewTable } from '../../../../practice-site/src/features/custom-data/custom-data-service';
// Imported for its types only: the feature declares its service.
import type {} from '../../../../practice-site/src/features/custom-data/feature';
import { openSite } from '../site/open-site';
import { testedViewPage } from './tested-view-page';

const FIELDS = {
  備註: { type: 'string' },
  金額: { type: 'number' },
  狀態: { type: 'select', choices: { 未付: 'orange', 已付: 'green' } },
} as const;

/** For a test in Node: opens the 資料集 on a view of a new table. */
export async function openDataset(table: Omit<NewTable, 'name' | 'views'> = {}) {
  const { site, http } = await openSite({ seeds: ['customData'] });
  const { customData } = site.services;
  const { viewIds, ...made } = customData.makeTable({
    name: '訂單',
    fields: FIELDS,
    views: ['dataset'],
    ...table,
  });
  const viewId = viewIds.dataset!;

  const { parts, timers, ...recorded } = testedViewPage(http, 'dataset');
  const stores = createDatasetStores(parts);
  onTestFinished(startDataset(stores));
  await stores.lists.ensureLoaded();
  await stores.pickedView.select(viewId);

  const { rows, bulk } = stores;
  return {
    ...made,
    viewId,
    site,
    http,
    stores,
    ...recorded,
    list: rows.store.getState,
    titles: () => rows.store.getState().rows.map(({ title }) => title),
    rowTitled: (title: string) => rows.store.getState().rows.find((row) => row.title === title)!,
    selection: bulk.selection.getState,
    /** Types into the search, and waits until the page requests the results. */
    async search(words: string) {
      stores.search.getState().typed(words);
      await timers.pass(2000);
    },
  };
}
