/*
 * Shows the shared calendar board with a feed that makes its events on the spot, and puts
 * `calendarPage` on the global object for the benchmark. `open` hands the board a number of
 * events, the board asks the feed for the dates it shows, and `frame` lets the caller wait for one
 * frame.
 */
import '@velmora/ui/theme.css';
import { CalendarBoard } from '@velmora/app-shared/calendar-board/calendar-board';
import type { CalendarEvent } from '@velmora/core/calendar/calendar-event';
import { createRoot } from 'react-dom/client';
import { frames } from '../frames';

export type CalendarPage = typeof calendarPage;

const COLORS = ['blue', 'orange', 'green', 'pink', 'purple', null];
const DAY_MS = 86_400_000;

/** Events that are spread over the requested weeks. Every tenth lasts several days. */
const eventsBetween = (start: string, end: string, count: number) =>
  Array.from({ length: count }, (_, at): CalendarEvent => {
    const days = Math.round((Date.parse(end) - Date.parse(start)) / DAY_MS);
    // Day and hour both follow from the number. With 100 events over 42 days, event 50 falls 21
    // days after the start, and 9 + 50 % 9 = 14 hours into that day.
    const startsAt = Date.parse(start) + Math.floor((at * days) / count) * DAY_MS + (9 + (at % 9)) * 3.6e6;
    return {
      id: String(at),
      title: `第 ${at} 個行程`,
      start: new Date(startsAt).toISOString(),
      end: new Date(startsAt + 3.6e6 + (at % 10 === 0 ? 3 * DAY_MS : 0)).toISOString(),
      color: COLORS[at % COLORS.length]!,
      extendedProps: {
        rowId: String(at),
        fieldId: 1,
        viewId: '1',
        isRange: true,
        editable: true,
        canDeleteForever: true,
      },
    };
  });

const editing = { rangePicking: true, onRangeSelected() {}, onEventChanged() {} };
const root = createRoot(document.getElementById('calendar')!);

const calendarPage = {
  // The count holds for whatever range the board asks for, so a longer range has the events
  // further apart. `render` only schedules the drawing, so the caller has to wait for it.
  open: (count: number) =>
    root.render(
      <CalendarBoard
        feed={async (start, end) => eventsBetween(start, end, count)}
        onEventClick={() => {}}
        editing={editing}
        zone="Asia/Taipei"
        stickyHeader
      />,
    ),
  frame: () => frames(1),
};
Object.assign(globalThis, { calendarPage });
