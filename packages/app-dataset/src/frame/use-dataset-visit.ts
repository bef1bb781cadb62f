/*
 * Ties the life of the stores to that of the frame: one effect starts them, and the other hooks
 * receive them along with the live sources and the picked view and table.
 */
import { useLiveSources } from '@velmora/app-shared/table-view/use-live-sources';
import { useBulkProgressChannel } from '@velmora/hooks/dataset/bulk/bulk-progress-store';
import type { DatasetStores } from '@velmora/hooks/dataset/dataset-stores';
import { startDataset, useDatasetPageLeave, useLiveDataset } from '@velmora/hooks/dataset/page/dataset-live';
import { usePickedDatasetView } from '@velmora/hooks/dataset/use-dataset-view';
import { useKeptViewsOnScreen } from '@velmora/hooks/table-view/use-kept-views-on-screen';
import { useKeptViews } from '@velmora/shell/services/use-kept-views';
import { useWorkspacePage } from '@velmora/shell/services/workspace-page-context';
import { useEffect } from 'react';

/** Reads the tables and views, and then follows the changes of others while the frame is mounted. */
export function useDatasetVisit(stores: DatasetStores): void {
  const { currentUser } = useWorkspacePage().pageData;
  const sources = useLiveSources();
  const { view, tableId } = usePickedDatasetView(stores);

  // The result of `startDataset` is handed to React as the cleanup for an unmount or other stores.
  useEffect(() => startDataset(stores), [stores]);
  useDatasetPageLeave(stores);

  // The list is empty until a view is picked.
  const rereadEnded = useKeptViewsOnScreen(useKeptViews(), 'dataset', view ? [view.id] : []);
  useLiveDataset(stores, sources, tableId, rereadEnded);
  useBulkProgressChannel(stores.bulk.progress, sources.socket, currentUser.id);
}
