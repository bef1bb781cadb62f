import { formatFullTime } from '../../time/time-words';
import { relativeFromNow } from '../../time/relative-time';

/** The age of a notification, and the complete time for its tooltip. */
export function bellTimeOf(createdAt: string | null, now: Date): { age: string; full: string } | null {
  const full = formatFullTime(createdAt);
  return createdAt && full ? { age: relativeFromNow(createdAt, now), full } : null;
}
