import * as v from 'valibot';
import { filterLinesWireShape, type ViewFiltersWire } from '../custom-table/row-filter/row-filter-wire';
import { ROW_STATES, type RowState } from '../custom-table/row-filter/row-state';
import { call, endpoint, idAsText, rowsOf } from '../http/endpoint';
import type { HttpClient } from '../http/http-client';
import type { ReadWindow } from './board-weeks';
import { calendarEventShape, type CalendarEvent } from './calendar-event';

const scopeEntries = {
  view: v.picklist(ROW_STATES),
  /** None for every Calendar View of the reader. */
  calendar_views: v.optional(v.array(v.string())),
  /** By the view's id. */
  view_filters: v.optional(v.record(v.string(), filterLinesWireShape)),
};

const undatedLineShape = v.object({
  /** The row's id. */
  id: idAsText,
  /** Null also when the reader may not see it. */
  title: v.nullish(v.string(), null),
  shows_title: v.nullish(v.boolean(), true),
  viewId: idAsText,
});

export const calendarEndpoints = {
  /**
   * The events that touch the window, one for each view that draws the row. An end at the first moment of a day means
   * that whole day, so an event that ends with the window's very first moment is among them.
   */
  events: endpoint({
    method: 'GET',
    path: '/custom-data/api/calendar-events',
    /** Two instants, without the second. */
    query: v.object({ start: v.string(), end: v.string(), ...scopeEntries }),
    answer: v.union([
      rowsOf(calendarEventShape),
      // Only read from the copies that the device keeps for use offline.
      v.object({ data: rowsOf(calendarEventShape), not_kept: v.nullish(v.boolean(), false) }),
    ]),
  }),

  /** The rows without a start in the 行事曆欄位 of a view: one line for each such view. */
  undated: endpoint({
    method: 'GET',
    path: '/custom-data/api/calendar-undated',
    query: v.object({
      batch: v.picklist(['1']),
      /** The `next` of the batch before. One that the site does not know is refused with a 422 that names `after`. */
      after: v.optional(v.string()),
      ...scopeEntries,
    }),
    answer: v.object({
      data: rowsOf(undatedLineShape),
      /** How many lines all batches have together. Only the first batch tells. */
      line_count: v.fallback(v.nullish(v.number(), null), null),
      /** Missing on the last batch. */
      next: v.fallback(v.nullish(v.string(), null), null),
    }),
  }),
};

export type UndatedLine = v.InferOutput<typeof undatedLineShape>;

/** Whose rows a calendar reads. */
export interface CalendarScope {
  /** None for every Calendar View of the reader. */
  viewIds: readonly string[];
  filter: ViewFiltersWire | null;
  rowState: RowState;
}

export const scopeParams = ({ viewIds, filter, rowState }: CalendarScope) => ({
  view: rowState,
  calendar_views: [...viewIds],
  ...filter,
});

export interface CalendarFeedAnswer {
  events: CalendarEvent[];
  /** The device does not keep the whole window. Only told offline. */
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
  /** What the next batch is asked with. Null after the last one. */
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
