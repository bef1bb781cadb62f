import { formatFullTime } from '../../time/time-words';
import { relativeFromNow } from '../../time/relative-time';

/** The time that a notice shows, and the full one that a hover tells. */
export function bellTimeOf(createdAt: string | null, now: Date): { age: string; full: string } | null {
  const full = formatFullTime(createdAt);
  return createdAt && full ? { age: relativeFromNow(createdAt, now), full } : null;
}
