import { formatDayAndTime } from '../time/time-words';

/** The time that is shown with the results of a card. */
export const madeAtText = (timestamp: number, now: Date): string =>
  formatDayAndTime(new Date(timestamp).toISOString(), now);
