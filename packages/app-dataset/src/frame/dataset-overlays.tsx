import { OpenTrashedRow } from '@velmora/app-shared/custom-data-modal/dialogs/open-trashed-row';
import { ViewMakingHost } from '@velmora/app-shared/table-view/making/view-making-host';
import { PageRowModal } from '@velmora/app-shared/table-view/page-row-modal';
import type { ViewPage } from '@velmora/app-shared/table-view/use-view-page';
import { ViewBoxHost } from '@velmora/app-shared/table-view/view-box/view-box-host';
import {
  afterDatasetViewDeleted,
  afterDatasetViewSaved,
} from '@velmora/hooks/dataset/page/saved-dataset-view';
import { useDatasetOpenRow } from '@velmora/hooks/dataset/use-dataset-view';
import { useStore } from 'zustand';
import { useDataset } from '../dataset-context';

const loadViewBox = () => import('../view-box/dataset-view-box');
const loadMaking = () => import('../view-box/dataset-view-making');

/** Every dialog above the grid. */
export function DatasetOverlays({ viewBox, newView }: Pick<ViewPage<'dataset'>, 'viewBox' | 'newView'>) {
  const { stores } = useDataset();
  const importsFinished = useStore(stores.importCount, ({ count }) => count);
  return (
    <>
      <OpenRow />
      <ViewBoxHost
        kind="dataset"
        box={viewBox}
        load={loadViewBox}
        importsFinished={importsFinished}
        onSaved={(...saved) => void afterDatasetViewSaved(stores, ...saved)}
        onDeleted={(deleted) => afterDatasetViewDeleted(stores, deleted)}
      />
      <ViewMakingHost {...newView} load={loadMaking} />
      <OpenTrashedRow box={stores.trashedBox} />
    </>
  );
}

function OpenRow() {
  const { stores } = useDataset();
  const { rowBox, controls } = stores;
  const row = useDatasetOpenRow(stores);
  const view = useStore(rowBox.store, ({ boxView }) => boxView);
  const boxKey = useStore(rowBox.store, ({ key }) => key);

  // If the saves of a dialog end late, it must not close one that was opened since.
  const close = () => {
    if (rowBox.store.getState().key === boxKey) rowBox.close.quietly();
  };

  return (
    <PageRowModal
      kind="dataset"
      rowBox={rowBox.store}
      onLinkedRowSaved={rowBox.copies.replace}
      box={
        row && {
          boxKey,
          row,
          view,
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
