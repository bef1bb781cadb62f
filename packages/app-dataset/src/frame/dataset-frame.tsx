/*
 * Puts the page together from the sidebar, the bar of the picked view, the error message, the grid
 * and the dialogs. `DatasetFrame` takes the stores from the context, derives the picked view, the
 * row filter and the page state from them, and hands these down. `useDatasetVisit` works on the
 * same stores and holds the effects that read the data and follow changes. If the lists cannot be
 * read, a message with a way to start anew takes the place of the grid, while the sidebar and the
 * dialogs stay.
 */
import { useStore } from 'zustand';
import { useEffect } from 'react';
import { MainShell } from '@velmora/app-shared/layout/main-shell';
import { ErrorStrip } from '@velmora/app-shared/layout/notice-strip';
import { useWorkspaceConnectivity } from '@velmora/app-shared/layout/use-workspace-connectivity';
import { ListsFailed, useListsFailed } from '@velmora/app-shared/table-view/lists-failed';
import { OfflineViewBanner } from '@velmora/app-shared/table-view/offline-view-banner';
import { PageDialogs } from '@velmora/app-shared/table-view/page-dialogs';
import { useLiveSources } from '@velmora/app-shared/table-view/use-live-sources';
import { useViewPage } from '@velmora/app-shared/table-view/use-view-page';
import { GRID_WORDS } from '@velmora/core/dataset/grid-words';
import { useBulkProgressChannel } from '@velmora/hooks/dataset/bulk/bulk-progress-store';
import type { DatasetStores } from '@velmora/hooks/dataset/dataset-stores';
import { startDataset, useDatasetPageLeave, useLiveDataset } from '@velmora/hooks/dataset/page/dataset-live';
import {
  afterDatasetViewDeleted,
  afterDatasetViewSaved,
} from '@velmora/hooks/dataset/page/saved-dataset-view';
import { useDatasetRowFilter, usePickedDatasetView } from '@velmora/hooks/dataset/use-dataset-view';
import { useKeptViewsOnScreen } from '@velmora/hooks/table-view/use-kept-views-on-screen';
import { hasNoStoredViews, useViewList } from '@velmora/hooks/table-view/view-list';
import { useKeptViews } from '@velmora/shell/services/use-kept-views';
import { useWorkspacePage } from '@velmora/shell/services/workspace-page-context';
import { BulkDialogs } from '../bar/bulk-dialogs';
import { DatasetBar } from '../bar/dataset-bar';
import { useDataset } from '../dataset-context';
import { DatasetGridArea } from '../grid/dataset-grid-area';
import { DatasetSidebar } from '../sidebar/dataset-sidebar';
import { DATASET_FRAME_SHAPE } from './dataset-frame-shape';

/**
 * Dynamic imports keep the code of these dialogs out of the first load. The functions stand
 * outside the component, so they remain the same from one render to the next.
 */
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
  // The sidebar and the grid area get the same function, so a new view starts with the same choice
  // of source from either place.
  const openNewView = newView.making.openSourceChoice;
  useDatasetVisit(stores);

  // `DatasetBar` is drawn under the same condition and receives the name of the view. The shell
  // therefore gets a null heading only when the bar is there. A picked view whose table is missing
  // does not count. The null comes after the frame shape in the props, so it wins over a heading
  // from there.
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

/** The error message of a failed read of the rows, or of a failed save. */
export function ErrorLine() {
  const { errorLine } = useDataset().stores;
  // Subscribes to the text alone, so other changes in the store do not render this line again.
  const text = useStore(errorLine.store, (state) => state.text);
  return (
    // The message covers the column titles. If it moved the rows down, a press could reach the wrong row.
    <div className="relative z-20 h-0 shrink-0">
      <div className="absolute inset-x-0 top-0">
        <ErrorStrip data-test="dataset-error-line" text={text} onClose={errorLine.clear} />
      </div>
    </div>
  );
}

/** Reads the tables and views, and then follows the changes of others while the frame is mounted. */
function useDatasetVisit(stores: DatasetStores): void {
  const { currentUser } = useWorkspacePage().pageData;
  const sources = useLiveSources();
  // Reads the same stores as the frame does, so the live updates follow the view that is on
  // screen.
  const { view, tableId } = usePickedDatasetView(stores);

  // What `startDataset` returns becomes the cleanup of the effect. The effect depends on the
  // stores alone: picking another view does not start it again, but new stores first end the old
  // run.
  useEffect(() => startDataset(stores), [stores]);
  useDatasetPageLeave(stores);

  // Must come before `useLiveDataset`, which takes its result. The list of views is empty until
  // one is picked.
  const rereadEnded = useKeptViewsOnScreen(useKeptViews(), 'dataset', view ? [view.id] : []);
  useLiveDataset(stores, sources, tableId, rereadEnded);
  // Shares the socket with the live updates and gets the id of the current user along with the
  // progress store.
  useBulkProgressChannel(stores.bulk.progress, sources.socket, currentUser.id);
}
