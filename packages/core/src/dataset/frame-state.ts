import type { BatchTail } from '../custom-data/rows-list/batch-tail';
import type { RowState } from '../custom-table/row-filter/row-state';

interface ReadFacts {
  /** How many lines of the shown view's Row Filter narrow its rows. 0 while offline. */
  filterCount: number;
  /** The words of the newest search. Empty while offline. */
  sentSearch: string;
  tail: BatchTail;
  readFailed: boolean;
  /** How many rows are in hand. */
  rowsHeld: number;
}

export interface DatasetFrameFacts extends ReadFacts {
  view: object | null;
  table: object | null;
  shownState: RowState;
  /** The page is on its way to a view that its address names, or on which it was left. */
  settling: boolean;
  /** The list of views is still being read. */
  listsPending?: boolean;
}

export interface DatasetFrameState {
  readonly: boolean;
  /** The Row Filter or the search left no row, which is said in place of the grid. */
  leftNothing: boolean;
  /** No view yet, but one may come. */
  loadingShown: boolean;
  /** No view is picked. */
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

export const filterLeftNothing = ({ filterCount, sentSearch, tail, readFailed, rowsHeld }: ReadFacts) =>
  (filterCount > 0 || sentSearch !== '') && !readFailed && tail === 'ended' && rowsHeld === 0;
