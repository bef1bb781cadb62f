import { clearedPickLine, type FieldChangeRow } from '../custom-table/field-editor/field-change-rows';
import type { FieldDraft } from '../custom-table/field-editor/field-draft';
import type { ViewPick } from '../custom-table/table/custom-table';
import type { FieldPick } from '../table-view/picks/field-picks';
import { sameTitlePicks } from '../table-view/picks/title-picks';
import type { ViewBody } from '../table-view/view-endpoints';

/** The types of fields that can hold the time of an event, and of those that can colour it. */
export const CALENDAR_FIELD_TYPES: readonly string[] = ['datetime'];
export const CALENDAR_COLOR_TYPES: readonly string[] = ['select'];

export const CALENDAR_PICKS_WORDS = {
  field: '行事曆欄位',
  title: '行事曆標題',
  color: '行事曆顏色',
  noColorChoice: '先新增一個「選項」欄位並給選項顏色，才能設定行事曆的顏色。',
};

/** Why the view cannot be saved: without a 行事曆欄位 it cannot show any row. */
export function calendarFieldWarning(picked: FieldPick | null, hasChoices: boolean): string | null {
  if (picked) return null;
  return hasChoices ? '先選一個行事曆欄位，才能儲存。' : '先新增一個「日期時間」欄位，才能儲存。';
}

export interface CalendarPicks {
  field: FieldPick | null;
  /** The fields that make up an event's title, in the order in which they were picked. */
  titles: readonly string[];
  color: FieldPick | null;
}

/** The part of the view's save request for the picks. It holds only those that changed since the dialog was opened. */
export function calendarPicksPiece(
  opened: CalendarPicks,
  now: CalendarPicks,
  /**
   * Returns the index of a field among the fields in the same request, or null. `placeOf` itself is null if the request
   * has no fields.
   */
  placeOf: ((pick: FieldPick | null) => number | null) | null,
): ViewBody {
  const { field, titles, color } = now;
  return {
    ...(!sameTitlePicks(opened.titles, titles) && { calendar_title_picks: [...titles] }),
    ...(opened.field !== field &&
      (placeOf ? { calendar_field_index: placeOf(field) } : { calendar_field_id: field?.id ?? null })),
    ...(opened.color !== color &&
      (placeOf
        ? { calendar_color_field_index: placeOf(color) }
        : { calendar_color_field_id: color?.id ?? null })),
  };
}

/** Whether the same request sends a new value for this pick. If not, the change of its field clears it. */
export const calendarPicksKeepOwn = (
  { pick }: Pick<ViewPick, 'pick'>,
  { field, color }: Pick<CalendarPicks, 'field' | 'color'>,
): boolean =>
  (pick === 'calendar_field_id' && field !== null) || (pick === 'calendar_color_field_id' && color !== null);

export function calendarColorClearedLines(
  fields: readonly Pick<FieldDraft, 'id' | 'type'>[],
  savedColorId: number | null,
): FieldChangeRow[] {
  const line = clearedPickLine(
    fields,
    { fieldId: savedColorId, types: CALENDAR_COLOR_TYPES },
    { key: 'view-calendar-color', message: '行事曆的顏色會被取消。' },
  );
  return line ? [line] : [];
}
