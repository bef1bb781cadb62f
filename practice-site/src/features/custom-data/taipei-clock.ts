const TAIPEI_MS = 8 * 3_600_000;

/** Shifts a time so that its UTC fields show the date and the hour in Taipei. */
export const toTaipeiClock = (iso: string): Date => new Date(Date.parse(iso) + TAIPEI_MS);
export const fromTaipeiClock = (clock: Date): string => new Date(clock.getTime() - TAIPEI_MS).toISOString();

/** Returns a date as text. The time is left out at midnight, because that means the whole day. */
export function dateWords(iso: string): string {
  const [day = '', time = ''] = toTaipeiClock(iso).toISOString().slice(0, 16).split('T');
  return time === '00:00' ? day : `${day} ${time}`;
}
