import { blankFieldDraft, type FieldDraft } from '../custom-table/field-editor/field-draft';
import { CALENDAR_FIELD_TYPES } from './calendar-picks';

/** The first field of a new table that is made for a calendar. It holds the time of the events. */
export const calendarSeedField = (): FieldDraft => ({
  ...blankFieldDraft(0),
  name: '時間',
  type: 'datetime',
  datetime_mode: 'range',
});

/** What is missing among the fields of the new table. Null if it can be used for a calendar. */
export const calendarFieldsRequirement = (
  fields: readonly Pick<FieldDraft, 'type' | 'is_hidden'>[],
): string | null =>
  fields.some(({ type, is_hidden: isHidden }) => CALENDAR_FIELD_TYPES.includes(type) && !isHidden)
    ? null
    : '行事曆需要一個「日期時間」欄位。';
