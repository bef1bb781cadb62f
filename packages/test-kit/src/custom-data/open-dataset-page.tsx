import { createDatasetStores, type DatasetStores } from '@velmora/hooks/dataset/dataset-stores';
import { startDataset } from '@velmora/hooks/dataset/page/dataset-live';
import { useViewList } from '@velmora/hooks/table-view/view-list';
import { useEffect, useState, type ComponentType } from 'react';
import { expect } from 'vitest';
import { SEEDED_VIEWS } from '../../../../practice-site/src/features/custom-data/seed/seeded-tables';
import { openApp, type OpenAppOptions } from '../apps/open-app';
import { useTestedViewPage } from './use-tested-view-page';

interface OpenDatasetPageOptions extends Omit<OpenAppOptions, 'app'> {
  viewId?: string;
}

/** Renders a part of the 資料集 with the stores of a new visit, on a view of the example tables. */
export async function openDatasetPage(
  Part: ComponentType<{ stores: DatasetStores }>,
  { viewId = SEEDED_VIEWS.allBooks, ...options }: OpenDatasetPageOptions = {},
) {
  let stores: DatasetStores | undefined;
  function Page() {
    const parts = useTestedViewPage();
    const [made] = useState(() => createDatasetStores(parts));
    useEffect(() => {
      stores = made;
      return startDataset(made);
    }, [made]);
    useViewList('dataset');
    return (
      <main className="flex h-full min-w-0 flex-1 flex-col bg-surface-3">
        <Part stores={made} />
      </main>
    );
  }

  const app = await openApp({ seed: ['customData'], at: '/dataset', ...options, app: Page });
  await expect.poll(() => stores).toBeDefined();
  const { lists, pickedView, rows } = stores!;
  await lists.ensureLoaded();
  await pickedView.select(viewId);
  return { ...app, stores: stores!, titles: () => rows.store.getState().rows.map(({ title }) => title) };
}
