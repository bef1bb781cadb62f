import { DISPLAY_TIME_ZONE, serverTimeMs } from '../time/time-words';

/** A page's time in milliseconds, or null when it cannot be read. Synced rows hold Taipei's clock, without a zone. */
export const parsePageTime = serverTimeMs;

/** A time of a response in the form of a synced row's, since the times of rows are compared as texts. */
export function asSyncedPageTime(text: string): string {
  const time = parsePageTime(text);
  if (time === null) return text;
  // Swedish writes a moment as "2026-09-11 20:37:00".
  return new Date(time).toLocaleString('sv-SE', { timeZone: DISPLAY_TIME_ZONE }).replace(' ', 'T');
}
