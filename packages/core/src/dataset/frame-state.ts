import type { BatchTail } from '../custom-data/rows-list/batch-tail';
import type { RowState } from '../custom-table/row-filter/row-state';

interface ReadFacts {
  /**
   * The number of active filters of the shown view. 0 while the rows are the device's own copies, which are not
   * filtered.
   */
  filterCount: number;
  /** The text of the newest search. Empty while the rows are the device's own copies. */
  sentSearch: string;
  tail: BatchTail;
  readFailed: boolean;
  /** The number of rows, loaded or not. */
  rowCount: number;
}

export interface DatasetFrameFacts extends ReadFacts {
  view: object | null;
  table: object | null;
  shownState: RowState;
  /** True while the page is about to open the view in its address, or the last one that was open. */
  settling: boolean;
  /** The list of views is still being read. */
  listsPending?: boolean;
}

export interface DatasetFrameState {
  readonly: boolean;
  /** True if the filter or the search matches no row. A message then replaces the grid. */
  leftNothing: boolean;
  /** True while there is no view, but one may still be loaded. */
  loadingShown: boolean;
  /** True if there is no view, and none is being loaded. */
  emptyShown: boolean;
}

export function datasetFrameState(facts: DatasetFrameFacts): DatasetFrameState {
  const isWithoutView = !facts.view || !facts.table;
  const mayCome = facts.settling || facts.listsPending === true;
  return {
    readonly: facts.shownState === 'trash',
    leftNothing: filterLeftNothing(facts),
    loadingShown: isWithoutView && mayCome,
    emptyShown: isWithoutView && !mayCome,
  };
}

export const filterLeftNothing = ({ filterCount, sentSearch, tail, readFailed, rowCount }: ReadFacts) =>
  (filterCount > 0 || sentSearch !== '') && !readFailed && tail === 'ended' && rowCount === 0;
