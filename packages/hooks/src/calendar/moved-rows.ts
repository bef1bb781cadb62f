import type { ReadWindow } from '@velmora/core/calendar/board-weeks';
import type { CalendarEvent } from '@velmora/core/calendar/calendar-event';
import { readRow } from '@velmora/core/custom-data/row/row-requests';
import type { CalendarView } from '@velmora/core/table-view/table-view';
import { viewRefOf } from '@velmora/core/table-view/view-ref';
import type { PlacedRow } from './row-places';
import { readCalendarFeed, type CalendarScope } from '@velmora/core/calendar/calendar-requests';
import type { RowPatches } from '@velmora/core/custom-data/row/row-patch';
import { datetimeValueOf } from '@velmora/core/custom-table/field-input/datetime-value';
import type { HttpClient } from '@velmora/core/http/http-client';

/** Whether the event takes place between the two times. */
const isInWindow = ({ start, end }: Pick<CalendarEvent, 'start' | 'end'>, window: ReadWindow): boolean =>
  Date.parse(start) < Date.parse(window.end) && Date.parse(end ?? start) >= Date.parse(window.start);

/**
 * Reads the rows that unsaved changes move into a window from elsewhere, or to the rows without a date. The site still has
 * them in their former place, so they are missing in its response for the window.
 */
export async function readMovedRows(
  http: HttpClient,
  window: ReadWindow,
  scope: CalendarScope,
  patches: RowPatches,
  views: readonly CalendarView[],
): Promise<PlacedRow[]> {
  const reads = [...patches].flatMap(([rowId, { field_values: values = {}, former = {} }]) =>
    Object.keys(values).map(async (fieldId): Promise<PlacedRow[]> => {
      const [before, now] = [timeOf(former[fieldId]), timeOf(values[fieldId])];
      if (now && !isInWindow(now, window)) return [];
      if (!before) {
        const shownIn = views.filter(({ calendar_field_id: id }) => now && String(id) === fieldId);
        if (shownIn.length === 0 || scope.rowState !== 'rows') return [];
        const { title, shows_title } = await readRow(http, rowId, viewRefOf(shownIn[0]));
        return shownIn.map(({ id: viewId }) => ({ id: rowId, title, shows_title, viewId }));
      }
      if (isInWindow(before, window)) return [];
      const moment = { start: before.start, end: new Date(Date.parse(before.start) + 1000).toISOString() };
      const { events } = await readCalendarFeed(http, { ...scope, ...moment });
      return events.filter(
        ({ extendedProps: props }) => props.rowId === rowId && String(props.fieldId) === fieldId,
      );
    }),
  );
  const answers = await Promise.allSettled(reads);
  return answers.flatMap((answer) => (answer.status === 'fulfilled' ? answer.value : []));
}

/** Null for other values than times. */
export function timeOf(value: unknown): Pick<CalendarEvent, 'start' | 'end'> | null {
  const time = datetimeValueOf(value);
  const event = typeof time === 'string' ? { start: time, end: null } : time;
  return event && Date.parse(event.start) ? event : null;
}
