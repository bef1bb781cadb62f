import { addDaysIn, isDayAlone } from '@velmora/core/calendar/zone-days';
import { readInstant } from '@velmora/core/datetime/datetime-field';
import { isPlainRecord } from '@velmora/core/value/is-plain-record';
import type { KeptRecord } from '../kept-views';

/** The data of a calendar's copy in addition to its rows. */
export interface KeptCalendarParts {
  /** The period for which the events were read. */
  eventRange: { start: string; end: string };
  /** The number of stored rows without a date. */
  undatedLineCount: number;
  /** The number of rows without a date on the site. Copies of an older build do not have it. */
  undatedTotal?: number;
  events: KeptRecord[];
  undatedLines: KeptRecord[];
}

export const keptCalendarExtras = (parts: KeptCalendarParts): KeptRecord => ({ ...parts });

/** Separates the lists, which have their own tables, from the rest, which is stored with the copy. */
export function splitKeptLists({ events, undatedLines, ...rest }: KeptRecord): {
  rest: KeptRecord;
  events: KeptRecord[];
  undatedLines: KeptRecord[];
} {
  return { rest, events: listOf(events), undatedLines: listOf(undatedLines) };
}

const listOf = (value: unknown): KeptRecord[] => (Array.isArray(value) ? value.filter(isPlainRecord) : []);

export interface MsWindow {
  startMs: number;
  endMs: number;
}

export function keptEventRangeOf({ eventRange }: KeptRecord): MsWindow | null {
  return isPlainRecord(eventRange) ? windowMsOf(eventRange) : null;
}

export const keptUndatedLineCountOf = ({ undatedLineCount }: KeptRecord): number =>
  typeof undatedLineCount === 'number' ? undatedLineCount : 0;

export const undatedTotalOf = (extras: KeptRecord): number =>
  typeof extras.undatedTotal === 'number' ? extras.undatedTotal : keptUndatedLineCountOf(extras);

/** Returns null unless both ends are valid. */
export function windowMsOf({ start, end }: { start?: unknown; end?: unknown }): MsWindow | null {
  const [startsAt, endsAt] = [instantOf(start), instantOf(end)];
  return startsAt && endsAt ? { startMs: startsAt.getTime(), endMs: endsAt.getTime() } : null;
}

const instantOf = (value: unknown) => (typeof value === 'string' ? readInstant(value) : null);

export const eventStartMs = ({ start }: KeptRecord): number => instantOf(start)?.getTime() ?? 0;

/**
 * Returns the period in which the calendar shows an event, so that every event of a month is found. An end at the
 * first moment of a day includes that whole day, and an event without an end lasts for the moment at which it begins.
 */
export function eventSpanMs(
  { start, end }: KeptRecord,
  zone = new Intl.DateTimeFormat().resolvedOptions().timeZone,
): MsWindow | null {
  const startsAt = instantOf(start);
  if (!startsAt) return null;
  const endsAt = instantOf(end) ?? startsAt;
  const drawnTo = isDayAlone(endsAt, zone) ? addDaysIn(endsAt, 1, zone) : endsAt;
  return { startMs: startsAt.getTime(), endMs: Math.max(drawnTo.getTime(), startsAt.getTime() + 1) };
}
