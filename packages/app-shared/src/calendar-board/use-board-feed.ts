import { monthReadWindow, type BoardDay } from '@velmora/core/calendar/board-weeks';
import type { CalendarEvent } from '@velmora/core/calendar/calendar-event';
import type { CalendarFeed } from '@velmora/core/calendar/reported-feed';
import { createLatestGate } from '@velmora/core/latest-gate';
import { useReadAgainOn } from '@velmora/hooks/calendar/use-read-again-on';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useCallback, useEffect, useState } from 'react';

interface BoardFeedOptions {
  feed: CalendarFeed;
  weeks: readonly (readonly BoardDay[])[];
  zone: string;
  /** The same days are read again when it changes. */
  readKey: string;
}

/** The events of the weeks. Until they are read, and if that fails, those of the last answer stay. */
export function useBoardFeed({ feed, weeks, zone, readKey }: BoardFeedOptions): CalendarEvent[] {
  const latestFeed = useLatest(feed);
  const [reads] = useState(createLatestGate);
  const [events, setEvents] = useState<CalendarEvent[]>([]);
  const { start, end } = monthReadWindow(
    weeks.map((week) => week.map(({ date }) => date)),
    zone,
  );

  const read = useCallback(() => {
    const isNewest = reads.begin();
    const take = (answer: CalendarEvent[]) => {
      if (isNewest()) setEvents(answer);
    };
    // Of a failure the page tells: it hands over a feed that reports them.
    latestFeed
      .read()(start, end)
      .then(take, () => {});
  }, [reads, latestFeed, start, end]);

  useEffect(() => {
    read();
    return () => void reads.begin();
  }, [read, reads]);
  useReadAgainOn(readKey, read);

  return events;
}
