const TAIPEI_MS = 8 * 3_600_000;

/** The clock of Taipei as if it were UTC's, in which the months and hours of a date are counted. */
export const toTaipeiClock = (iso: string): Date => new Date(Date.parse(iso) + TAIPEI_MS);
export const fromTaipeiClock = (clock: Date): string => new Date(clock.getTime() - TAIPEI_MS).toISOString();

/** A date at midnight is a whole day. */
export function dateWords(iso: string): string {
  const [day = '', time = ''] = toTaipeiClock(iso).toISOString().slice(0, 16).split('T');
  return time === '00:00' ? day : `${day} ${time}`;
}
