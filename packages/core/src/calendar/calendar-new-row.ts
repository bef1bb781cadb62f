import { heldRows, noneWords, wordsForNoRows } from '../async/read';
import type { RowState } from '../custom-table/row-filter/row-state';
import type { CustomTable } from '../custom-table/table/custom-table';
import { newRowHeld, viewsTakingNewRows } from '../table-view/new-row-views';
import type { CalendarView } from '../table-view/table-view';

export interface CalendarNewRow {
  /** The views in which a new row can be made. */
  creatingViews: CalendarView[];
  /** Whether 新增資料 is offered at all. */
  showsNewRow: boolean;
  /** Why 新增資料 cannot be pressed. Null while a view takes a new row. */
  heldTip: string | null;
}

/** Without a 行事曆欄位 a view has no place for a new event. */
export function calendarNewRow(corner: {
  views: readonly CalendarView[];
  tables: readonly CustomTable[];
  rowState: RowState;
  /** The views and the tables were read. */
  isKnown: boolean;
}): CalendarNewRow {
  const { views, tables, rowState, isKnown } = corner;
  const placingViews = views.filter(({ calendar_field_id: fieldId }) => fieldId !== null);
  const creatingViews = viewsTakingNewRows(placingViews, tables);
  return {
    creatingViews,
    showsNewRow: rowState === 'rows',
    heldTip: wordsForNoRows(
      heldRows(creatingViews, isKnown),
      noneWords(newRowHeld(placingViews, tables) ?? '沒有可以新增資料的行事曆。'),
    ),
  };
}
