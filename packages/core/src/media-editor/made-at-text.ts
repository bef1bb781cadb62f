import { formatDayAndTime } from '../time/time-words';

/** The time beside the results of a card. */
export const madeAtText = (timestamp: number, now: Date): string =>
  formatDayAndTime(new Date(timestamp).toISOString(), now);
