/*
 * Draws one line of the schedule as a button with a color dot, a time text and the title. The
 * parent renders it once per event and day, and a click reports the row through `onPick`.
 */
import type { CalendarEvent } from '@velmora/core/calendar/calendar-event';
import { eventChipColor, scheduleClockOf } from '@velmora/core/calendar/calendar-text';

interface ScheduleEventProps {
  event: CalendarEvent;
  /** The day of this line. An event over several days has a line on each. */
  dayKey: string;
  /**
   * With `dayKey`, it decides the time text, so one event can read differently on each of its
   * days.
   */
  zone: string;
  /**
   * Gets the ids from `extendedProps`, not the `id` of the event.
   */
  onPick: (rowId: string, title: string, viewId: string) => void;
}

export function ScheduleEvent({ event, dayKey, zone, onPick }: ScheduleEventProps) {
  const { title, color, extendedProps } = event;
  return (
    <button
      type="button"
      data-test="schedule-event"
      data-row-id={extendedProps.rowId}
      className="flex w-full cursor-pointer items-baseline gap-3 rounded-md px-2 py-1.5 text-left hover:bg-surface-hover"
      onClick={() => onPick(extendedProps.rowId, title, extendedProps.viewId)}
    >
      <span
        aria-hidden
        className="size-2.5 shrink-0 rounded-full"
        style={{ backgroundColor: eventChipColor(color) }}
      />
      <span className="w-10 shrink-0 text-muted">{scheduleClockOf(event, dayKey, zone)}</span>
      <span dir="auto" className="line-clamp-4 min-w-0 wrap-anywhere">
        {title}
      </span>
    </button>
  );
}
