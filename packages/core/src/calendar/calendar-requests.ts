import * as v from 'valibot';
import { filterLinesWireShape, type ViewFiltersWire } from '../custom-table/row-filter/row-filter-wire';
import { ROW_STATES, type RowState } from '../custom-table/row-filter/row-state';
import { call, endpoint, idAsText, rowsOf } from '../http/endpoint';
import type { HttpClient } from '../http/http-client';
import type { ReadWindow } from './board-weeks';
import { calendarEventShape, type CalendarEvent } from './calendar-event';

const scopeEntries = {
  view: v.picklist(ROW_STATES),
  /** Left out to read all Calendar Views of the person. */
  calendar_views: v.optional(v.array(v.string())),
  /** The filters by view id. */
  view_filters: v.optional(v.record(v.string(), filterLinesWireShape)),
};

const undatedLineShape = v.object({
  /** The row's id. */
  id: idAsText,
  /** Also null if the person may not see the title. */
  title: v.nullish(v.string(), null),
  shows_title: v.nullish(v.boolean(), true),
  viewId: idAsText,
});

export const calendarEndpoints = {
  /**
   * The events within the window, one for each view that shows the row. An end at the start of a day includes that
   * whole day, so an event that ends exactly when the window begins is returned too.
   */
  events: endpoint({
    method: 'GET',
    path: '/custom-data/api/calendar-events',
    /** Two instants in ISO 8601. */
    query: v.object({ start: v.string(), end: v.string(), ...scopeEntries }),
    answer: v.union([
      rowsOf(calendarEventShape),
      // Only returned by the offline copies on this device.
      v.object({ data: rowsOf(calendarEventShape), not_kept: v.nullish(v.boolean(), false) }),
    ]),
  }),

  /** The rows whose 行事曆欄位 has no start, once for each view. */
  undated: endpoint({
    method: 'GET',
    path: '/custom-data/api/calendar-undated',
    query: v.object({
      batch: v.picklist(['1']),
      /**
       * The `next` of the previous batch. If the site does not know it, the response is a 422 with an error for
       * `after`.
       */
      after: v.optional(v.string()),
      ...scopeEntries,
    }),
    answer: v.object({
      data: rowsOf(undatedLineShape),
      /** The number of lines in all batches together. Only the first batch has it. */
      line_count: v.fallback(v.nullish(v.number(), null), null),
      /** Null in the last batch. */
      next: v.fallback(v.nullish(v.string(), null), null),
    }),
  }),
};

export type UndatedLine = v.InferOutput<typeof undatedLineShape>;

/** The views and filters for which a calendar reads its events. */
export interface CalendarScope {
  /** Empty to read all Calendar Views of the person. */
  viewIds: readonly string[];
  filter: ViewFiltersWire | null;
  rowState: RowState;
}

const scopeParams = ({ viewIds, filter, rowState }: CalendarScope) => ({
  view: rowState,
  calendar_views: [...viewIds],
  ...filter,
});

export interface CalendarFeedAnswer {
  events: CalendarEvent[];
  /** True if the device has no complete copy of this window. Only set offline. */
  notKept: boolean;
}

export async function readCalendarFeed(
  http: HttpClient,
  { start, end, ...scope }: ReadWindow & CalendarScope,
): Promise<CalendarFeedAnswer> {
  const answer = await call(http, calendarEndpoints.events, { query: { start, end, ...scopeParams(scope) } });
  return Array.isArray(answer)
    ? { events: answer, notKept: false }
    : { events: answer.data, notKept: answer.not_kept };
}

export interface UndatedBatch {
  lines: UndatedLine[];
  lineCount: number | null;
  /** The `after` for reading the next batch. Null after the last one. */
  next: string | null;
}

export async function readUndatedBatch(
  http: HttpClient,
  scope: CalendarScope,
  after: string | null = null,
): Promise<UndatedBatch> {
  const answer = await call(http, calendarEndpoints.undated, {
    query: { ...scopeParams(scope), batch: '1', ...(after !== null && { after }) },
  });
  return { lines: answer.data, lineCount: answer.line_count, next: answer.next };
}
