/*
 * Answers a calendar page's two questions: which events fall into a period, and which rows have no
 * time yet. Both start from `calendarRows`, which pairs each row with the calendar and the time
 * field under which it is shown. A row reader made for the person supplies the rights, so
 * calendars and fields that the person may not see stay out.
 */
import { calendarEndpoints } from '@velmora/core/calendar/calendar-requests';
import { boardColorOf } from '@velmora/core/custom-table/option-colors/option-colors';
import { fieldTokenOf } from '@velmora/core/custom-table/field-layout/field-layout';
import type { FilterLinesWire } from '@velmora/core/custom-table/row-filter/row-filter-wire';
import type { RowState } from '@velmora/core/custom-table/row-filter/row-state';
import { editsEntry, seesEntry } from '@velmora/core/custom-table/table/field-access';
import { invalid } from '../../kit/refusal';
import { serve } from '../../kit/serve';
import { endOf, itemsOf, startOf } from '../custom-data/field-values';
import { createRowReader, fieldsSeen, type RowReader } from '../custom-data/row-reader';
import { findRows } from '../custom-data/rows-list/find-rows';
import { titleSeen } from '../custom-data/sent-value';
import { stateOf } from '../custom-data/stored-row';
import { titleInView } from '../custom-data/view-title';

const LINES_PER_BATCH = 30;

export const calendarRoutes = [
  serve(calendarEndpoints.events, ({ person, query }, site) => {
    const reader = createRowReader(site, person.id);
    const [from, to] = [Date.parse(query.start), Date.parse(query.end)];
    // Written as a negation so that it also catches unreadable dates: they parse to NaN, and every
    // comparison with NaN is false. An empty period, with equal ends, is refused too.
    if (!(from < to)) throw invalid({ start: ['這段時間讀不出來。'] });

    return calendarRows(reader, query).flatMap(({ view, field, row }) => {
      // Only the first value of the field makes an event. One that starts exactly at `to` belongs
      // to the next period.
      const [item] = itemsOf(row, field);
      // An end at midnight includes the day that begins there, so an event that ends exactly at `from` still shows.
      if (item === undefined || Date.parse(startOf(item)) >= to || Date.parse(endOf(item)) < from) return [];
      const { calendar_title_picks: picks, calendar_color_field_id: colorField = null } = view.settings;
      const rights = reader.rightsIn(view.id).fields;
      // The field rights are those of this calendar, so the same row can be editable in one
      // calendar and fixed in another.
      const mayEdit =
        stateOf(row) !== 'trash' && reader.may(row, 'edit') && editsEntry(rights, fieldTokenOf(field.id));
      const isRange = field.datetime_mode === 'range';
      // The id includes the calendar because two calendars can show the same row.
      return {
        id: `${view.id}:${row.id}`,
        title: titleInView(reader, row, view, picks),
        start: startOf(item),
        end: isRange ? (item as { end: string | null }).end : null,
        color: seesEntry(rights, fieldTokenOf(colorField ?? 0))
          ? boardColorOf(colorField, site.tables.customTables.get(row.tableId), row.values)
          : null,
        extendedProps: {
          rowId: row.id,
          fieldId: field.id,
          viewId: view.id,
          isRange,
          editable: mayEdit,
          canDeleteForever: reader.mayDeleteForever(row),
        },
      };
    });
  }),

  serve(calendarEndpoints.undated, ({ person, query }, site) => {
    const reader = createRowReader(site, person.id);
    const lines = calendarRows(reader, query).flatMap(({ view, field, row }) =>
      itemsOf(row, field).length > 0
        ? []
        : {
            id: row.id,
            title: titleSeen(reader, row),
            shows_title: !site.tables.customTables.get(row.tableId)!.title_hidden,
            viewId: view.id,
          },
    );
    const keys = lines.map(({ id, viewId }) => `${viewId}:${id}`);
    // `after` is the key of the last line already sent. If it is at index 29, this page starts at
    // 30. An unknown key gives -1 + 1 = 0, which would silently start over, so the next line
    // refuses it. That also happens if the row has received a date in the meantime.
    const start = query.after === undefined ? 0 : keys.indexOf(query.after) + 1;
    if (query.after !== undefined && start === 0) throw invalid({ after: ['找不到接下去的地方。'] });
    // With 65 lines the pages start at 0, 30 and 60. On the last one `end` is 90, so `next` is
    // null.
    const end = start + LINES_PER_BATCH;
    return {
      data: lines.slice(start, end),
      line_count: query.after === undefined ? lines.length : null,
      next: end < lines.length ? keys[end - 1] : null,
    };
  }),
];

interface CalendarQuery {
  view: RowState;
  calendar_views?: string[];
  view_filters?: Record<string, FilterLinesWire>;
}

/** The rows of the calendars that the query names, or of all, each with the field that holds its time there. */
function calendarRows(reader: RowReader, { calendar_views: ids, ...query }: CalendarQuery) {
  const { site } = reader;
  const open = site.tables.tableViews
    .all()
    .filter(({ id, kind }) => kind === 'calendar' && reader.mayOpen(id));
  // An empty list means all calendars, just like a missing one. Ids that the person may not open
  // are passed over without an error.
  const views = ids?.length ? open.filter(({ id }) => ids.includes(id)) : open;
  return views.flatMap((view) => {
    const table = site.tables.customTables.get(view.tableId)!;
    // The field must be visible to this person in this calendar and still hold dates. Otherwise
    // the calendar contributes no rows.
    const field = fieldsSeen(table, reader.rightsIn(view.id)).find(
      ({ id, type }) => id === view.settings.calendar_field_id && type === 'datetime',
    );
    if (!field) return [];
    // Each calendar is searched separately, so that every row found can be paired with its own
    // calendar and field.
    return findRows(reader, { ...query, calendar_views: [view.id] }).rows.map((row) => ({
      view,
      field,
      row,
    }));
  });
}
