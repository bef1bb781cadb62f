import { blankFieldDraft, type FieldDraft } from '../custom-table/field-editor/field-draft';
import { CALENDAR_FIELD_TYPES } from './calendar-picks';

/** The field with which a table that is made for a calendar starts. The site places the events by it. */
export const calendarSeedField = (): FieldDraft => ({
  ...blankFieldDraft(0),
  name: '時間',
  type: 'datetime',
  datetime_mode: 'range',
});

/** What a calendar still needs of the fields of its new table. */
export const calendarFieldsRequirement = (
  fields: readonly Pick<FieldDraft, 'type' | 'is_hidden'>[],
): string | null =>
  fields.some(({ type, is_hidden: isHidden }) => CALENDAR_FIELD_TYPES.includes(type) && !isHidden)
    ? null
    : '行事曆需要一個「日期時間」欄位。';
