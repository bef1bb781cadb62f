import { readInstant, startOfLocalDay } from '../../datetime/datetime-field';

/**
 * The end of a range as it travels. A day picked without a time is kept as its first moment, and stands for the
 * whole of that day.
 */
export function closingMoment(to: string): string {
  const moment = readInstant(to);
  return moment && moment.getTime() === startOfLocalDay(moment).getTime()
    ? lastMomentOf(moment).toISOString()
    : to;
}

/** The reverse, so that the picker shows the day as it was picked. */
export function openingMoment(to: string): string {
  const moment = readInstant(to);
  return moment && moment.getTime() === lastMomentOf(moment).getTime()
    ? startOfLocalDay(moment).toISOString()
    : to;
}

const lastMomentOf = (moment: Date) => new Date(startOfLocalDay(moment, 1).getTime() - 1);
