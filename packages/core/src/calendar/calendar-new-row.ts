import { failedRead, heldRows, noneWords, wordsForNoRows } from '../async/read';
import type { RowState } from '../custom-table/row-filter/row-state';
import type { CustomTable } from '../custom-table/table/custom-table';
import { OFFLINE_READ_ONLY_WORDS } from '../platform/offline-words';
import { newRowBlockedBy, viewsTakingNewRows } from '../table-view/new-row-views';
import type { CalendarView } from '../table-view/table-view';

export interface CalendarNewRow {
  /** The views in which a new row can be made. */
  viewsForNewRows: CalendarView[];
  /** Whether the button 新增資料 is shown. */
  showsNewRow: boolean;
  /** Why the button is disabled. Null if a new row can be made. */
  blockedBy: string | null;
}

/** A new event needs a view that has a 行事曆欄位, because this field holds its time. */
export function calendarNewRow(page: {
  views: readonly CalendarView[];
  tables: readonly CustomTable[];
  rowState: RowState;
  /** Whether the views and the person's permissions for the tables have been read. */
  isKnown: boolean;
  isOnline: boolean;
}): CalendarNewRow {
  const { views, tables, rowState, isKnown, isOnline } = page;
  const placingViews = views.filter(({ calendar_field_id: fieldId }) => fieldId !== null);
  const viewsForNewRows = viewsTakingNewRows(placingViews, tables);
  return {
    viewsForNewRows,
    showsNewRow: rowState === 'rows',
    blockedBy: wordsForNoRows(
      heldRows(viewsForNewRows, isKnown, !isOnline && failedRead(OFFLINE_READ_ONLY_WORDS)),
      noneWords(newRowBlockedBy(placingViews, tables) ?? '沒有可以新增資料的行事曆。'),
    ),
  };
}
