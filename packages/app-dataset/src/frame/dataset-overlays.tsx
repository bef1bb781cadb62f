/*
 * Gathers the dialogs for rows, for views and for rows in the trash in one place above the grid.
 * The stores come from the context, while the state of the view dialogs comes from the caller. A
 * saved or deleted view is reported back to the same stores.
 */
import { OpenTrashedRow } from '@velmora/app-shared/custom-data-modal/dialogs/open-trashed-row';
import { ViewMakingHost } from '@velmora/app-shared/table-view/making/view-making-host';
import { PageRowModal } from '@velmora/app-shared/table-view/page-row-modal';
import type { ViewPage } from '@velmora/app-shared/table-view/use-view-page';
import { ViewBoxHost } from '@velmora/app-shared/table-view/view-box/view-box-host';
import {
  afterDatasetViewDeleted,
  afterDatasetViewSaved,
} from '@velmora/hooks/dataset/page/saved-dataset-view';
import { useStore } from 'zustand';
import { useDataset } from '../dataset-context';

/**
 * The hosts receive these functions instead of the components, so the code of a dialog is fetched
 * only when a host calls its loader.
 */
const loadViewBox = () => import('../view-box/dataset-view-box');
const loadMaking = () => import('../view-box/dataset-view-making');

/** Every dialog above the grid. */
export function DatasetOverlays({ viewBox, newView }: Pick<ViewPage<'dataset'>, 'viewBox' | 'newView'>) {
  const { stores } = useDataset();
  // Picks out the number alone, so the dialogs render again for a new count but not for other
  // changes in that store.
  const importsFinished = useStore(stores.importCount, ({ count }) => count);
  return (
    <>
      <PageRowModal kind="dataset" rowBox={stores.rowBox} />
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
