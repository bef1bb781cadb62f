import { monthReadWindow, type BoardDay } from '@velmora/core/calendar/board-weeks';
import type { CalendarEvent } from '@velmora/core/calendar/calendar-event';
import type { CalendarFeed } from '@velmora/core/calendar/reported-feed';
import { createLatestGate } from '@velmora/core/async/latest-gate';
import { useOnChange } from '@velmora/hooks/shared/use-on-change';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { useCallback, useEffect, useState } from 'react';

interface BoardFeedOptions {
  feed: CalendarFeed;
  weeks: readonly (readonly BoardDay[])[];
  zone: string;
  /** If it changes, the same days are read again. */
  readKey: string;
}

const NO_EVENTS: CalendarEvent[] = [];

export interface BoardFeedRead {
  /** The events of the last successful read. They stay until those of the new weeks are read. */
  events: CalendarEvent[];
  /** True until these weeks are read or the read has failed. Until then, it is not known which days are free. */
  isWaiting: boolean;
}

export function useBoardFeed({ feed, weeks, zone, readKey }: BoardFeedOptions): BoardFeedRead {
  const latest = useLatest({ feed, readKey });
  const [reads] = useState(createLatestGate);
  const [answer, setAnswer] = useState({ events: NO_EVENTS, start: '' });
  const [failed, setFailed] = useState({ start: '', readKey: '' });
  const { start, end } = monthReadWindow(
    weeks.map((week) => week.map(({ date }) => date)),
    zone,
  );

  const read = useCallback(() => {
    const isNewest = reads.begin();
    const asked = latest.read();
    asked.feed(start, end).then(
      (events) => isNewest() && setAnswer({ events, start }),
      // The page's feed reports its own failures, so the reason is not needed here.
      () => isNewest() && setFailed({ start, readKey: asked.readKey }),
    );
  }, [reads, latest, start, end]);

  useEffect(() => {
    read();
    return () => void reads.begin();
  }, [read, reads]);
  useOnChange(readKey, read);

  const hasFailed = failed.start === start && failed.readKey === readKey;
  return { events: answer.events, isWaiting: answer.start !== start && !hasFailed };
}
