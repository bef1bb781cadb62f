import { deviceTimeText } from '../../../time/device-time-text';

/** "2026-11-29 09:30" in the reader's own time zone, or an empty text for what is no time. */
export function formatDate(iso: string | null | undefined): string {
  const moment = new Date(iso || NaN);
  return Number.isNaN(moment.getTime()) ? '' : deviceTimeText(moment).slice(0, 'YYYY-MM-DD HH:mm'.length);
}
