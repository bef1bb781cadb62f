import type { FormRange } from '../../calendar/form-range';
import { fieldTokenOf, type FieldLayoutToken } from '../../custom-table/field-layout/field-layout';
import type { CustomTable } from '../../custom-table/table/custom-table';
import type { TableView } from '../../table-view/table-view';
import { calendarSeedValue } from './calendar-seed';
import { defaultValuesOf, type DefaultValues, type SeedContext } from './default-values';

/** What a new row of a calendar was opened on. */
export interface DraftCalendarSeed {
  range: FormRange;
  /** The view's 行事曆欄位. */
  fieldId: number | null;
}

/** Replaces the Default Value of a field in a new row. Null leaves the field empty. */
export interface DraftOverride {
  fieldId: number;
  value: unknown;
}

export interface DraftSeedSource extends SeedContext {
  table: Pick<CustomTable, 'fields'>;
  fieldLayout: TableView['field_layout'];
  calendar: DraftCalendarSeed | null;
  overrides: readonly DraftOverride[];
  editsCard(token: FieldLayoutToken): boolean;
}

/** The values with which a new row opens, for the cards that the person may change. */
export function draftSeedsOf(source: DraftSeedSource): DefaultValues {
  const { table, fieldLayout, calendar, overrides, editsCard } = source;
  const { title, body, fields: defaults } = defaultValuesOf(table, fieldLayout, source);
  const onCalendar =
    calendar && calendarSeedValue({ fieldId: calendar.fieldId, fields: table.fields }, calendar.range);

  const fields = new Map(defaults);
  // An empty one is sent as well: the site writes the Default Value as it makes the row.
  for (const { fieldId, value } of [...(onCalendar ? [onCalendar] : []), ...overrides])
    fields.set(fieldId, value ?? null);
  return {
    title: editsCard('title') ? title : null,
    body: editsCard('content') ? body : null,
    fields: new Map([...fields].filter(([id]) => editsCard(fieldTokenOf(id)))),
  };
}
