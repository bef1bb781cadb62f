import { RowModalStack } from '@velmora/app-shared/custom-data-modal/row-modal-stack';
import { TrashedRowBox } from '@velmora/app-shared/custom-data-modal/dialogs/trashed-row-box';
import { useUnreadRowToast } from '@velmora/app-shared/table-view/use-unread-row-toast';
import type { ViewSettingBox } from '@velmora/app-shared/table-view/use-view-setting-box';
import { tablesOfferedBy, viewsTakingNewRows } from '@velmora/core/table-view/new-row-views';
import type { DatasetView } from '@velmora/core/table-view/table-view';
import { useTableListTables } from '@velmora/hooks/custom-table/use-table-list';
import { useTrashedRow } from '@velmora/hooks/custom-data/trashed-row-box';
import { useDatasetOpenRow } from '@velmora/hooks/dataset/use-dataset-view';
import { listedProjects, listedViews, useViewList } from '@velmora/hooks/table-view/view-list';
import { useMemo, useState } from 'react';
import { useStore } from 'zustand';
import { useDataset } from '../dataset-context';
import { DatasetViewBoxHost } from '../view-box/dataset-view-box-host';
import { DatasetViewMakingHost } from '../view-box/dataset-view-making-host';
import type { DatasetMaking } from '../view-box/use-dataset-making';

export interface DatasetOverlaysProps {
  viewBox: ViewSettingBox<DatasetView>;
  newView: DatasetMaking;
}

/** Every box that stands over the grid. */
export function DatasetOverlays({ viewBox, newView }: DatasetOverlaysProps) {
  return (
    <>
      <OpenRow />
      <DatasetViewBoxHost {...viewBox} />
      <DatasetViewMakingHost {...newView} />
      <OpenTrashedRow />
    </>
  );
}

function OpenRow() {
  const { stores } = useDataset();
  const { rowBox, controls, tableList, queryClient } = stores;
  const row = useDatasetOpenRow(stores);
  useUnreadRowToast(rowBox.store);
  const view = useStore(rowBox.store, ({ boxView }) => boxView);
  const boxKey = useStore(rowBox.store, ({ key }) => key);
  const tables = useTableListTables(tableList);
  const { data: list } = useViewList('dataset');
  const offered = useMemo(
    () => tablesOfferedBy(viewsTakingNewRows(list?.data ?? [], tables), tables),
    [list, tables],
  );
  const [views] = useState(() => ({
    listed: () => listedViews(queryClient, 'dataset'),
    projects: () => listedProjects(queryClient, 'dataset'),
  }));

  // A box that ends its saves late must not shut the one that was opened since.
  const close = () => {
    if (rowBox.store.getState().key === boxKey) rowBox.close.quietly();
  };

  return (
    <RowModalStack
      kind="dataset"
      views={views}
      onLinkedRowSaved={rowBox.copies.replace}
      pageBox={
        row && {
          boxKey,
          row,
          view,
          tables,
          offered,
          onClose: close,
          onUpdated: (fresh) => rowBox.copies.saved(fresh, boxKey),
          onTogglePin: () => void controls.togglePin(),
          onArchive: controls.leave.archive,
          onUnarchive: controls.leave.unarchive,
          onTrash: controls.leave.trash,
        }
      }
    />
  );
}

function OpenTrashedRow() {
  const { trashedBox } = useDataset().stores;
  const row = useTrashedRow(trashedBox);
  const { close, restore, forceDelete } = trashedBox.getState();
  return row && <TrashedRowBox row={row} onClose={close} onRestore={restore} onForceDelete={forceDelete} />;
}
