import { readInstant } from '../datetime/datetime-field';
import type { CalendarEvent } from './calendar-event';
import { eventDaysOf } from './event-days';
import { addDaysIn, dayNumberOf, hourLaterIn, isDayAlone } from './zone-days';

/** The new time of a row. It is saved through the view that shows the event. */
export interface EventChange {
  rowId: string;
  viewId: string;
  fieldId: number;
  isRange: boolean;
  /** Instants. */
  start: string;
  end: string | null;
  former: { start: string; end: string | null };
}

export function movedEventOf(event: CalendarEvent, days: number, zone: string): CalendarEvent {
  // The site may write the same instant as another text.
  if (days === 0) return event;
  const moved = (text: string) => {
    const instant = readInstant(text);
    return instant ? addDaysIn(instant, days, zone).toISOString() : text;
  };
  return { ...event, start: moved(event.start), end: event.end === null ? null : moved(event.end) };
}

/**
 * The event with its end moved to another day, but never to a day before its start. Null if this changes nothing, or if
 * the event would end before it starts.
 */
export function stretchedEventOf(
  event: CalendarEvent,
  lastDayKey: string,
  zone: string,
): CalendarEvent | null {
  const start = readInstant(event.start);
  if (!start) return null;
  const isWholeDays = isDayAlone(start, zone);
  const end =
    (event.end === null ? null : readInstant(event.end)) ?? (isWholeDays ? start : hourLaterIn(start, zone));
  const days = eventDaysOf({ ...event, end: end.toISOString() }, zone);
  if (!days) return null;

  const shift = Math.max(dayNumberOf(lastDayKey), days.first) - days.last;
  const newEnd = addDaysIn(end, shift, zone);
  // A single whole day has the same start and end. The date picker stores it in this way too.
  const isAfterStart = newEnd > start || (isWholeDays && newEnd.getTime() === start.getTime());
  return shift !== 0 && isAfterStart ? { ...event, end: newEnd.toISOString() } : null;
}

/** Null for a range that lost its end during the drag, because a save would delete it. */
export function toEventChange(
  before: CalendarEvent,
  { start, end, extendedProps }: CalendarEvent,
): EventChange | null {
  const { rowId, viewId, fieldId, isRange } = extendedProps;
  if (isRange && end === null && before.end !== null) return null;
  return { rowId, viewId, fieldId, isRange, start, end, former: { start: before.start, end: before.end } };
}
