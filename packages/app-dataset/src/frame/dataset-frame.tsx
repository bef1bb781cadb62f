import { useWorkspaceConnectivity } from '@velmora/app-shared/layout/use-workspace-connectivity';
import { MainShell } from '@velmora/app-shared/layout/main-shell';
import { ListsFailed, useListsFailed } from '@velmora/app-shared/table-view/lists-failed';
import { OfflineViewBanner } from '@velmora/app-shared/table-view/offline-view-banner';
import { PageDialogs } from '@velmora/app-shared/table-view/page-dialogs';
import { useViewPage } from '@velmora/app-shared/table-view/use-view-page';
import { GRID_WORDS } from '@velmora/core/dataset/grid-words';
import { useDatasetRowFilter, usePickedDatasetView } from '@velmora/hooks/dataset/use-dataset-view';
import { hasNoStoredViews, useViewList } from '@velmora/hooks/table-view/view-list';
import { BulkDialogs } from '../bar/bulk-dialogs';
import { DatasetBar } from '../bar/dataset-bar';
import {
  afterDatasetViewDeleted,
  afterDatasetViewSaved,
} from '@velmora/hooks/dataset/page/saved-dataset-view';
import { useDataset } from '../dataset-context';
import { DatasetGridArea } from '../grid/dataset-grid-area';
import { DatasetSidebar } from '../sidebar/dataset-sidebar';
import { DATASET_FRAME_SHAPE } from './dataset-frame-shape';
import { ErrorLine } from './error-line';
import { useDatasetVisit } from './use-dataset-visit';

const loadViewBox = () => import('../view-box/dataset-view-box');
const loadViewMaking = () => import('../view-box/dataset-view-making');

export function DatasetFrame() {
  const { stores, startAnew } = useDataset();
  const { online } = useWorkspaceConnectivity();
  const offline = !online;
  const { data: list } = useViewList('dataset');
  const failed = useListsFailed(stores.lists);
  const shown = usePickedDatasetView(stores);
  const rowFilter = useDatasetRowFilter(stores);
  const page = useViewPage('dataset', stores, stores.pickedView.select);
  const { address, viewBox, newView } = page;
  const openNewView = newView.making.openSourceChoice;
  useDatasetVisit(stores);

  const hasOwnHeading = shown.view !== null && shown.table !== null;
  return (
    <MainShell
      {...DATASET_FRAME_SHAPE}
      {...(hasOwnHeading && { heading: null })}
      sidebar={<DatasetSidebar failed={failed} offline={offline} onNewView={openNewView} />}
      overlays={
        <>
          <PageDialogs
            kind="dataset"
            stores={stores}
            page={page}
            loadViewBox={loadViewBox}
            loadViewMaking={loadViewMaking}
            onSaved={(...saved) => void afterDatasetViewSaved(stores, ...saved)}
            onDeleted={(deleted) => afterDatasetViewDeleted(stores, deleted)}
          />
          <BulkDialogs />
        </>
      }
    >
      <OfflineViewBanner kind="dataset" viewIds={shown.view ? [shown.view.id] : []} />
      {shown.view && shown.table && (
        <DatasetBar
          name={shown.view.name}
          offline={offline}
          rowFilter={rowFilter}
          onSettings={() => viewBox.open(shown.view!)}
        />
      )}
      <ErrorLine />
      {failed ? (
        <ListsFailed line={GRID_WORDS.readFailed} startAnew={startAnew} />
      ) : (
        <DatasetGridArea
          stores={stores}
          settling={address.settling}
          listsPending={!list}
          rowFilter={rowFilter}
          offline={offline}
          noneKept={hasNoStoredViews(list, offline)}
          onNewView={openNewView}
        />
      )}
    </MainShell>
  );
}
