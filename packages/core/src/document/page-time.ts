import { DISPLAY_TIME_ZONE, serverTimeMs } from '../time/time-words';

/** A page's time in milliseconds, or null if it is not a time. Synced rows have Taipei time without a time zone. */
export const parsePageTime = serverTimeMs;

/** Converts a time from a response to the format of synced rows, because these are compared as texts. */
export function asSyncedPageTime(text: string): string {
  const time = parsePageTime(text);
  if (time === null) return text;
  // The Swedish locale writes a time as "2026-09-11 20:37:00".
  return new Date(time).toLocaleString('sv-SE', { timeZone: DISPLAY_TIME_ZONE }).replace(' ', 'T');
}
