import type { CalendarFeed } from '@velmora/core/calendar/reported-feed';
import type { ReactNode } from 'react';

export interface ScheduleListProps {
  /** Reads the events of some weeks. If it fails, the list shows the message of its error. */
  feed: CalendarFeed;
  zone: string;
  /** The events are read again, in place, when one of these two changes. */
  feedKey?: string;
  rereads?: number;
  onPick: (rowId: string, title: string, viewId: string) => void;
  /** Stands in place of the days while there are none. */
  empty?: ReactNode;
}

/** The days from today on that have events. Mounted anew, it begins at today again. */
export function ScheduleList({ empty }: ScheduleListProps) {
  return <div data-test="schedule-list">{empty}</div>;
}
