import { readInstant, startOfLocalDay } from '../../datetime/datetime-field';

/** The end of a range for a request. A day without a time is stored as its first moment, but includes the whole day. */
export function closingMoment(to: string): string {
  const moment = readInstant(to);
  return moment && moment.getTime() === startOfLocalDay(moment).getTime()
    ? lastMomentOf(moment).toISOString()
    : to;
}

/** Reverses `closingMoment`, so that the picker shows the day again. */
export function openingMoment(to: string): string {
  const moment = readInstant(to);
  return moment && moment.getTime() === lastMomentOf(moment).getTime()
    ? startOfLocalDay(moment).toISOString()
    : to;
}

const lastMomentOf = (moment: Date) => new Date(startOfLocalDay(moment, 1).getTime() - 1);
