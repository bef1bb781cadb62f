import { useStore } from 'zustand';
import { RowFilterEmpty } from '@velmora/app-shared/custom-table/row-filter/row-filter-empty';
import { RowsBox } from '@velmora/app-shared/table-view/rows-box';
import { datasetFrameState } from '@velmora/core/dataset/frame-state';
import { GRID_WORDS } from '@velmora/core/dataset/grid-words';
import { VIEW_WORDS } from '@velmora/core/table-view/view-kind-words';
import { OFFLINE_VIEW_WORDS } from '@velmora/core/table-view/view-words';
import { knownRowCount } from '@velmora/hooks/custom-data/rows-list/row-batches';
import type { ViewRowFilters } from '@velmora/hooks/custom-table/row-filter/use-view-row-filters';
import type { DatasetStores } from '@velmora/hooks/dataset/dataset-stores';
import { usePickedDatasetView } from '@velmora/hooks/dataset/use-dataset-view';
import { usePickedRowState, useShownRowState } from '@velmora/hooks/table-view/row-state-store';
import { Button } from '@velmora/ui/button/button';
import { Icon } from '@velmora/ui/button/icon';
import { GridSkeleton } from '../frame/grid-skeleton';
import { DatasetGrid } from './dataset-grid';
import { useBoxWidth } from './use-box-width';

export interface DatasetGridAreaProps {
  stores: DatasetStores;
  /** True while the page opens the view in its address, or the last one. */
  settling: boolean;
  /** True while the list of views is being read. */
  listsPending: boolean;
  rowFilter: Pick<ViewRowFilters, 'count' | 'canClear' | 'clearAll'>;
  offline?: boolean;
  /** Whether the device has stored no view, so that it is not known whether there are any. */
  noneKept?: boolean;
  /** Creates a new 資料集. */
  onNewView: () => void;
}

/** The only scrolling part of the main area. It shows the grid, or the message that replaces it. */
export function DatasetGridArea(props: DatasetGridAreaProps) {
  const { stores, settling, listsPending, rowFilter, offline = false, noneKept = false, onNewView } = props;
  const { view, table, columns } = usePickedDatasetView(stores);
  const pickedState = usePickedRowState(stores.rowState);
  const shownState = useShownRowState(stores.rowState);
  const tail = useStore(stores.rows.store, (state) => state.tail);
  const readFailed = useStore(stores.rows.store, (state) => state.readFailed !== '');
  const rowCount = useStore(stores.rows.store, knownRowCount);
  const areCopies = useStore(stores.shownList.store, (state) => state.areCopies);
  const [widthRef, boxWidth] = useBoxWidth();

  const { readonly, leftNothing, loadingShown, emptyShown } = datasetFrameState({
    view,
    table,
    shownState,
    settling,
    listsPending,
    filterCount: areCopies ? 0 : rowFilter.count,
    sentSearch: areCopies ? '' : stores.search.getState().forRead(),
    tail,
    readFailed,
    rowCount,
  });

  const cannotAdd = offline || noneKept;
  const offlineLine = noneKept ? OFFLINE_VIEW_WORDS.noneKept(VIEW_WORDS.dataset) : GRID_WORDS.noViewOffline;

  return (
    <RowsBox
      // With the key, another view opens at its first column, however far this one was scrolled.
      key={view?.id}
      shownList={stores.shownList}
      inUse={stores.inUse}
      ref={widthRef}
      data-test="grid-scroll-box"
      className="min-h-0 flex-1 overflow-auto overscroll-contain"
    >
      {loadingShown && <GridSkeleton />}
      {view && table && leftNothing && (
        <RowFilterEmpty canClear={!offline && rowFilter.canClear(pickedState)} onClear={rowFilter.clearAll} />
      )}
      {view && table && !leftNothing && (
        <DatasetGrid
          stores={stores}
          view={view}
          table={table}
          columns={columns}
          readonly={readonly || offline}
          offline={offline}
          box={boxWidth}
        />
      )}
      {emptyShown && (
        <NoDatasetView
          line={cannotAdd ? offlineLine : GRID_WORDS.noView}
          onNewView={cannotAdd ? null : onNewView}
        />
      )}
    </RowsBox>
  );
}

interface NoDatasetViewProps {
  line: string;
  /** Null if no view can be created. */
  onNewView: (() => void) | null;
}

function NoDatasetView({ line, onNewView }: NoDatasetViewProps) {
  return (
    <div
      data-test="dataset-empty"
      className="flex h-full flex-col items-center justify-center gap-3 px-4 text-center text-sm text-muted"
    >
      <Icon name="table" className="text-xl" />
      <p>{line}</p>
      {onNewView && (
        <Button variant="outline" data-test="dataset-empty-new-view" onClick={onNewView}>
          <Icon name="plus" />
          新增資料集
        </Button>
      )}
    </div>
  );
}
