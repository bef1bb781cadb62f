import { deviceTimeText } from '../../../time/device-time-text';

/** "2026-11-29 09:30" in the device's time zone. Empty if the text is not a time. */
export function formatDate(iso: string | null | undefined): string {
  const moment = new Date(iso || NaN);
  return Number.isNaN(moment.getTime()) ? '' : deviceTimeText(moment).slice(0, 'YYYY-MM-DD HH:mm'.length);
}
