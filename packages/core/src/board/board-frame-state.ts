import { noneWords, loadedRead, wordsForNoRows } from '../async/read';
import type { BatchTail } from '../custom-data/rows-list/batch-tail';
import type { RowState } from '../custom-table/row-filter/row-state';
import type { CustomTable } from '../custom-table/table/custom-table';
import { filterLeftNothing } from '../dataset/frame-state';
import { newRowBlockedBy, viewsTakingNewRows } from '../table-view/new-row-views';
import { pickedViewsOf, shownViewsOf } from '../table-view/picked-views';
import type { BoardView } from '../table-view/table-view';

export const CARDS_READ_FAILED = '讀取看板的資料失敗，請再試一次。';
export const VIEWS_READ_FAILED = '讀取看板的清單失敗，請再試一次。';

export interface BoardFrameFacts {
  views: readonly BoardView[];
  tables: readonly CustomTable[];
  rowState: RowState;
  pickedIds: readonly string[];
  loadingFirst: boolean;
  /** True until it is known which views the address of the page opens. */
  settling: boolean;
  viewListPending: boolean;
  viewListFailed: boolean;
  /** How many filter conditions are active. 0 for the device's own copies. */
  filterCount: number;
  /** The text of the newest search. Empty for the device's own copies. */
  sentSearch: string;
  tail: BatchTail;
  /** How many rows are loaded, or are known to exist at the site. */
  rowCount: number;
  /** The error message of the last read of the cards. Empty if there is none. */
  cardsReadFailed: string;
}

export interface BoardFrameState extends NewRowPlaces {
  /** Whether 新增資料 is shown. It is shown even if no view can take a new row, and `blockedBy` then says why. */
  mayAddNote: boolean;
  shownViews: readonly BoardView[];
  loading: boolean;
  /** True if the filters or the search match no card. */
  filterLeftNothing: boolean;
  readFailed: string | null;
}

/** The views in which a new row can be made. */
export interface NewRowPlaces {
  viewsForNewRows: readonly BoardView[];
  /** Why no view can take a new row, although the person may make one. */
  blockedBy: string | null;
}

/** The state of the board's frame, which is everything around the cards. */
export function boardFrameState(facts: BoardFrameFacts): BoardFrameState {
  const { views, tables, rowState, pickedIds, cardsReadFailed } = facts;
  const places = newRowPlacesOf(views, tables);
  return {
    ...places,
    mayAddNote: canAddNote(rowState, places),
    shownViews: shownViewsOf(pickedViewsOf(pickedIds, views), views),
    loading: facts.loadingFirst || facts.settling || facts.viewListPending,
    filterLeftNothing:
      !facts.loadingFirst && filterLeftNothing({ ...facts, readFailed: cardsReadFailed !== '' }),
    readFailed: cardsReadFailedLine(cardsReadFailed, facts.viewListFailed),
  };
}

export const newRowPlacesOf = (
  views: readonly BoardView[],
  tables: readonly CustomTable[],
): NewRowPlaces => ({
  viewsForNewRows: viewsTakingNewRows(views, tables),
  blockedBy: newRowBlockedBy(views, tables),
});

const canAddNote = (rowState: RowState, { viewsForNewRows, blockedBy }: NewRowPlaces): boolean =>
  rowState === 'rows' && (viewsForNewRows.length > 0 || blockedBy !== null);

/** Why no new row can be made now. Null if one can. */
export const newRowRequestRefusal = ({ viewsForNewRows, blockedBy }: NewRowPlaces): string | null =>
  wordsForNoRows(loadedRead(viewsForNewRows), noneWords(blockedBy ?? '沒有可以新增資料的看板。'));

/** Without the list of views no card can be drawn, so its failure comes first. */
const cardsReadFailedLine = (cardsReadFailed: string, viewListFailed: boolean): string | null =>
  viewListFailed ? VIEWS_READ_FAILED : cardsReadFailed || null;
