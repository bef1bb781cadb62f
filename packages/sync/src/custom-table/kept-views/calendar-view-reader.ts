import { parseAbsolute } from '@internationalized/date';
import {
  readCalendarFeed,
  readUndatedBatch,
  type CalendarScope,
} from '@velmora/core/calendar/calendar-requests';
import type { HttpClient } from '@velmora/core/http/http-client';
import type { KeptRecord } from '../kept-views';
import type { KeptViewReader } from './create-kept-views';
import { keptCalendarExtras } from './kept-view-extras';
import {
  rememberAnswers,
  readViewAsItsScreenDoes,
  recordsIn,
  type KeptViewReaderParts,
} from './kept-view-readers';

/** Includes the months that people usually open, but is still a small response. */
export const KEPT_EVENT_MONTHS_BEFORE = 3;
export const KEPT_EVENT_MONTHS_AFTER = 6;

/** Whole days in UTC, with an additional day at each end because of other time zones. */
export function keptEventRangeAt(moment: number): { start: string; end: string } {
  const day = parseAbsolute(new Date(moment).toISOString(), 'UTC').set({
    hour: 0,
    minute: 0,
    second: 0,
    millisecond: 0,
  });
  return {
    start: day.subtract({ months: KEPT_EVENT_MONTHS_BEFORE, days: 1 }).toAbsoluteString(),
    end: day.add({ months: KEPT_EVENT_MONTHS_AFTER, days: 2 }).toAbsoluteString(),
  };
}

/** A table may have many thousands of rows without a date, and each copy of the view reads them again. */
export const MOST_KEPT_UNDATED_LINES = 300;

/** Returns the first rows without a date, and how many the site has. */
export async function readFirstUndatedLines(
  http: HttpClient,
  scope: CalendarScope,
): Promise<{ undatedLines: KeptRecord[]; undatedTotal: number }> {
  const site = rememberAnswers(http);
  const lines: KeptRecord[] = [];
  let total: number | null = null;
  // If the site returned the same position again and again, this loop might never end.
  const asked = new Set<string | null>();
  for (let after: string | null = null; !asked.has(after) && lines.length < MOST_KEPT_UNDATED_LINES;) {
    asked.add(after);
    const { next, lineCount } = await readUndatedBatch(site.http, scope, after);
    total ??= lineCount;
    lines.push(...recordsIn(site.lastAnswer().data));
    if (next === null) break;
    after = next;
  }
  const undatedLines = lines.slice(0, MOST_KEPT_UNDATED_LINES);
  return { undatedLines, undatedTotal: total ?? undatedLines.length };
}

/** For a calendar, also reads the events around today, and the first rows without a date. */
export function createCalendarViewReader(parts: KeptViewReaderParts & { now(): number }): KeptViewReader {
  const site = rememberAnswers(parts.http);

  return {
    async read(viewId) {
      const { read, viewFilters } = await readViewAsItsScreenDoes(parts, 'calendar', viewId);
      const scope: CalendarScope = { viewIds: [viewId], filter: viewFilters, rowState: 'rows' };
      const eventRange = keptEventRangeAt(parts.now());
      await readCalendarFeed(site.http, { ...eventRange, ...scope });
      const events = recordsIn(site.lastAnswer().data);
      const { undatedLines, undatedTotal } = await readFirstUndatedLines(parts.http, scope);
      const undatedLineCount = undatedLines.length;
      return {
        ...read,
        extras: keptCalendarExtras({ eventRange, undatedLineCount, undatedTotal, events, undatedLines }),
      };
    },
  };
}
