import { useBulkProgressChannel } from '@velmora/hooks/dataset/bulk/bulk-progress-store';
import type { DatasetStores } from '@velmora/hooks/dataset/dataset-stores';
import {
  startDataset,
  useDatasetBackOnline,
  useDatasetLiveReread,
  useDatasetPageLeave,
  useDatasetTableChannels,
} from '@velmora/hooks/dataset/page/dataset-live';
import { usePickedDatasetView } from '@velmora/hooks/dataset/use-dataset-view';
import { useKeptViewsOnScreen } from '@velmora/hooks/table-view/use-kept-views-on-screen';
import { useKeptViews } from '@velmora/shell/services/use-kept-views';
import { useTableChangeMarkSource } from '@velmora/shell/services/use-table-change-mark-source';
import { useWorkspaceSocket } from '@velmora/shell/services/use-workspace-socket';
import { useWorkspacePage } from '@velmora/shell/services/workspace-page-context';
import { useEffect } from 'react';

/** Reads the tables and views, and then follows the changes of others while the frame is mounted. */
export function useDatasetVisit(stores: DatasetStores, online: boolean): void {
  const { currentUser } = useWorkspacePage().pageData;
  const socket = useWorkspaceSocket();
  const { view, tableId } = usePickedDatasetView(stores);

  useEffect(() => startDataset(stores), [stores]);
  useDatasetPageLeave(stores, online);

  const rereadEnded = useKeptViewsOnScreen(useKeptViews(), 'dataset', view ? [view.id] : []);
  const live = useDatasetLiveReread(stores, useTableChangeMarkSource(), tableId, rereadEnded);
  useDatasetTableChannels(stores, socket, tableId, rereadEnded, live);
  useDatasetBackOnline(stores, online, live);
  useBulkProgressChannel(stores.bulk.progress, socket, currentUser.id);
}
