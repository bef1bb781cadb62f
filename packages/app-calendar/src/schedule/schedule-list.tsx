import { formatDayLabel } from '@velmora/core/calendar/calendar-text';
import { CALENDAR_WORDS } from '@velmora/core/calendar/calendar-words';
import { groupByDay, type DayGroup } from '@velmora/core/calendar/event-days';
import type { CalendarEvent } from '@velmora/core/calendar/calendar-event';
import type { CalendarFeed } from '@velmora/core/calendar/reported-feed';
import { cn } from '@velmora/core/look/cn';
import { APP_MAIN_BACKGROUND } from '@velmora/core/layout/app-backgrounds';
import { ListEnd } from '@velmora/app-shared/layout/list-end';
import { failedRead } from '@velmora/core/async/read';
import { useOnChange } from '@velmora/hooks/shared/use-on-change';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { Button } from '@velmora/ui/button/button';
import { ReadFailed } from '@velmora/ui/status/read-failed';
import { useEffect, useMemo, useState, type ReactNode } from 'react';
import { useStore } from 'zustand';
import { ScheduleEvent } from './schedule-event';
import { createScheduleWindow } from './schedule-window';

export interface ScheduleListProps {
  /** Reads the events of some weeks. If it rejects, the list shows the message of the error. */
  feed: CalendarFeed;
  /** Whether the last response of the feed was complete. */
  isComplete?: () => boolean;
  /** Returns the events with the changes that are being saved. */
  withChanges?: (events: CalendarEvent[]) => CalendarEvent[];
  zone: string;
  /** If one of these two changes, the events are read again, and the old ones stay meanwhile. */
  feedKey?: string;
  rereads?: number;
  onPick: (rowId: string, title: string, viewId: string) => void;
  /** Shown in place of the days if there are none. */
  empty?: ReactNode;
}

const asRead = (events: CalendarEvent[]) => events;

/** The days with events, starting today. When it is mounted again, it starts with the current day. */
export function ScheduleList({
  feed,
  isComplete,
  withChanges = asRead,
  zone,
  feedKey = '',
  rereads = 0,
  onPick,
  empty,
}: ScheduleListProps) {
  const latestFeed = useLatest(feed);
  const [schedule] = useState(() => createScheduleWindow({ feed: latestFeed.read, isComplete, zone }));
  const { events, from, to, loading, failed, settled, endedBy } = useStore(schedule);
  const { start, stop, loadForward, loadBackward, reload } = schedule.getState();
  useEffect(() => {
    void start();
    return stop;
  }, [start, stop]);
  useOnChange(`${feedKey}\0${rereads}`, () => void reload());

  const days = useMemo(
    () => groupByDay(withChanges([...events.values()]), from, to, zone),
    [withChanges, events, from, to, zone],
  );

  return (
    <div data-test="schedule-list" className="mx-auto flex max-w-2xl flex-col pb-6">
      {settled && (
        <ListButton test="load-earlier" disabled={loading} onClick={loadBackward}>
          {loading ? CALENDAR_WORDS.loading : CALENDAR_WORDS.earlierDays}
        </ListButton>
      )}
      {failed !== '' && (
        <ReadFailed
          read={failedRead(failed, settled && !loading ? () => void reload() : undefined)}
          againWords={CALENDAR_WORDS.retry}
          data-test="schedule-error"
          className="justify-center py-2"
        />
      )}
      {/* The message for an empty list is only shown after a whole year without an event was read. */}
      {days.length === 0 && endedBy === 'no-events' && !loading && failed === '' && (empty ?? <NoEvents />)}
      {days.map((day) => (
        <ScheduleDay key={day.key} day={day} zone={zone} onPick={onPick} />
      ))}
      {settled && loading && <p className="py-2 text-center text-muted">{CALENDAR_WORDS.loading}</p>}
      {settled && !loading && failed === '' && endedBy && (
        <ListButton test="load-later" onClick={loadForward}>
          {CALENDAR_WORDS.laterDays}
        </ListButton>
      )}
      {settled && failed === '' && !endedBy && (
        <ListEnd onReached={() => void loadForward()} batchKey={loading} />
      )}
    </div>
  );
}

interface ScheduleDayProps extends Pick<ScheduleListProps, 'zone' | 'onPick'> {
  day: DayGroup;
}

function ScheduleDay({ day, zone, onPick }: ScheduleDayProps) {
  return (
    <section data-test="schedule-day">
      <h2
        data-test="day-heading"
        className={cn(
          APP_MAIN_BACKGROUND,
          'sticky top-0 z-10 border-b border-line px-2 pt-4 pb-1.5 font-semibold',
        )}
      >
        {formatDayLabel(day.date, zone)}
      </h2>
      <ul className="py-1">
        {day.events.map((event) => (
          <li key={event.id}>
            <ScheduleEvent event={event} dayKey={day.key} zone={zone} onPick={onPick} />
          </li>
        ))}
      </ul>
    </section>
  );
}

interface ListButtonProps {
  test: string;
  disabled?: boolean;
  onClick: () => unknown;
  children: string;
}

const ListButton = ({ test, disabled, onClick, children }: ListButtonProps) => (
  <Button
    variant="outline"
    size="toolbar"
    className="my-2 self-center"
    data-test={test}
    disabled={disabled}
    onClick={() => void onClick()}
  >
    {children}
  </Button>
);

function NoEvents() {
  const { title, subtitle, line } = CALENDAR_WORDS.noEvents;
  return (
    <div data-test="calendar-empty" className="space-y-1 py-16 text-center text-muted">
      <p className="text-xs">{title}</p>
      <p className="text-xl text-ink">{subtitle}</p>
      <p>{line}</p>
    </div>
  );
}
