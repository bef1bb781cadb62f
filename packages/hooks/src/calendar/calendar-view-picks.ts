import {
  CALENDAR_COLOR_TYPES,
  CALENDAR_FIELD_TYPES,
  calendarColorClearedLines,
  calendarFieldWarning,
  calendarPicksKeepOwn,
  calendarPicksPiece,
  type CalendarPicks,
} from '@velmora/core/calendar/calendar-picks';
import type { FieldChangeRow } from '@velmora/core/custom-table/field-editor/field-change-rows';
import type { ViewPick } from '@velmora/core/custom-table/table/custom-table';
import { fieldPickChoices, fieldPickIndex } from '@velmora/core/table-view/picks/field-picks';
import { sameTitlePicks } from '@velmora/core/table-view/picks/title-picks';
import { createFieldPick, type FieldPickStore } from '../table-view/picks/field-pick-store';
import {
  createTitlePicks,
  titlePicksTokens,
  type TitlePicksStore,
} from '../table-view/picks/title-picks-store';
import type { ViewPicks } from '../table-view/settings-box/view-basic-part';
import type { ViewPicksContext } from '../table-view/settings-box/view-box-basis';

/** 行事曆欄位, 行事曆標題 and 行事曆顏色 in the settings of a view. */
export interface CalendarViewPicks extends Omit<ViewPicks, 'panel'> {
  field: FieldPickStore;
  titlePicks: TitlePicksStore;
  colorField: FieldPickStore;
  /** True if there is no field with the time of the events. A title can only be chosen when there is one. */
  titleDisabled(): boolean;
  /** Why the settings cannot be saved. */
  warning(): string | null;
  /** Whether the same save sends a new value for this setting. A change of its field then does not clear it. */
  keepsOwn(pick: ViewPick): boolean;
  /** What the changed fields remove from the saved colour. */
  clearedLines(): FieldChangeRow[];
}

export function calendarViewPicks(context: ViewPicksContext<'calendar'>): CalendarViewPicks {
  const { fields, sendsFields, editable, openedView } = context;
  const savedColorId = openedView?.calendar_color_field_id ?? null;
  const field = createFieldPick(fields, CALENDAR_FIELD_TYPES, openedView?.calendar_field_id ?? null);
  const titlePicks = createTitlePicks(fields, openedView?.calendar_title_picks ?? null);
  const colorField = createFieldPick(fields, CALENDAR_COLOR_TYPES, savedColorId);

  const now = (): CalendarPicks => ({
    field: field.getState().picked,
    titles: titlePicksTokens(titlePicks, fields),
    color: colorField.getState().picked,
  });
  const opened = now();
  const isFieldMissing = () => now().field === null;
  const piece = () =>
    calendarPicksPiece(
      opened,
      now(),
      sendsFields() ? (pick) => fieldPickIndex(pick, fields.getState()) : null,
    );

  return {
    field,
    titlePicks,
    colorField,
    piece,
    part: {
      stores: [field, titlePicks, colorField, fields],
      piece,
      dirty() {
        const picks = now();
        return (
          picks.field !== opened.field ||
          picks.color !== opened.color ||
          !sameTitlePicks(picks.titles, opened.titles)
        );
      },
      blocker: () => null,
      incomplete: isFieldMissing,
      editable,
    },
    titleDisabled: isFieldMissing,
    warning: () =>
      calendarFieldWarning(now().field, fieldPickChoices(fields.getState(), CALENDAR_FIELD_TYPES).length > 0),
    keepsOwn: (pick) => calendarPicksKeepOwn(pick, now()),
    clearedLines: () => calendarColorClearedLines(Object.values(fields.getState().drafts), savedColorId),
  };
}
