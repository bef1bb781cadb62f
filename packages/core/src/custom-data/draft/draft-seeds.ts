import type { FormRange } from '../../calendar/form-range';
import { fieldTokenOf, type FieldLayoutToken } from '../../custom-table/field-layout/field-layout';
import type { CustomTable } from '../../custom-table/table/custom-table';
import type { TableView } from '../../table-view/table-view';
import { calendarSeedValue } from './calendar-seed';
import { defaultValuesOf, type DefaultValues, type SeedContext } from './default-values';

/** The range of time that was picked in a calendar to make a new row. */
export interface DraftCalendarSeed {
  range: FormRange;
  /** The field that the view uses as 行事曆欄位. */
  fieldId: number | null;
}

/** Replaces the default value of a field in a new row. Null leaves the field empty. */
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

/** The values with which a new row opens. Only for fields that the person may change. */
export function draftSeedsOf(source: DraftSeedSource): DefaultValues {
  const { table, fieldLayout, calendar, overrides, editsCard } = source;
  const {
    title,
    body,
    fields: defaults,
  } = defaultValuesOf(table, fieldLayout, {
    ...source,
    zone: calendar?.range.zone,
  });
  const onCalendar =
    calendar && calendarSeedValue({ fieldId: calendar.fieldId, fields: table.fields }, calendar.range);

  const fields = new Map(defaults);
  // Empty values are sent as well, because the site would otherwise fill in the default value.
  for (const { fieldId, value } of [...(onCalendar ? [onCalendar] : []), ...overrides])
    fields.set(fieldId, value ?? null);
  return {
    title: editsCard('title') ? title : null,
    body: editsCard('content') ? body : null,
    fields: new Map([...fields].filter(([id]) => editsCard(fieldTokenOf(id)))),
  };
}
