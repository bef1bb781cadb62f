import { useQueryClient } from '@tanstack/react-query';
import { rowWritesInTurnOf } from '@velmora/hooks/custom-data/row-saves/row-writes-in-turn';
import { useTableList } from '@velmora/hooks/custom-table/use-table-list';
import { createDatasetStores, type DatasetStores } from '@velmora/hooks/dataset/dataset-stores';
import { startDataset } from '@velmora/hooks/dataset/page/dataset-live';
import { useDatasetRowFilter } from '@velmora/hooks/dataset/use-dataset-view';
import { useHttpClient } from '@velmora/hooks/http/http-client-context';
import { usePageServices } from '@velmora/hooks/page/page-services-context';
import { useLocalMemory } from '@velmora/hooks/platform/platform-context';
import { useViewList } from '@velmora/hooks/table-view/view-list';
import { openApp } from '@velmora/test-kit/apps/open-app';
import { useEffect, useState } from 'react';
import { expect, test } from 'vitest';
import { SEEDED_VIEWS } from '../../../../practice-site/src/features/custom-data/seed/seeded-tables';
import { DatasetGridArea } from './dataset-grid-area';

let stores: DatasetStores;

function GridPage() {
  const environment = {
    http: useHttpClient(),
    queryClient: useQueryClient(),
    tableList: useTableList(),
    memory: useLocalMemory(),
    writesInTurn: rowWritesInTurnOf(usePageServices()),
    currentUser: { id: 'lin', name: '林怡君' },
  };
  const [made] = useState(() => createDatasetStores(environment));
  useEffect(() => {
    stores = made;
    return startDataset(made);
  }, [made]);
  const { isPending } = useViewList('dataset');
  const rowFilter = useDatasetRowFilter(made);
  return (
    <main className="flex h-full min-w-0 flex-1 flex-col bg-surface-3">
      <DatasetGridArea
        stores={made}
        settling={false}
        listsPending={isPending}
        rowFilter={rowFilter}
        onNewView={() => {}}
      />
    </main>
  );
}

test('the grid draws', async () => {
  const { screen } = await openApp({ app: GridPage, at: '/dataset', seed: ['customData'] });
  await expect.poll(() => stores).toBeDefined();
  await stores.lists.ensureLoaded();
  await stores.pickedView.select(SEEDED_VIEWS.allBooks);
  await expect.element(screen.getByText('潮間帶').first()).toBeVisible();
});
