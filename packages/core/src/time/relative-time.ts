import dayjs from 'dayjs';
import relativeTime from 'dayjs/plugin/relativeTime';
import 'dayjs/locale/zh-tw';
import { parseToDate } from './time-words';

dayjs.extend(relativeTime);

/** How long ago a time was, as "5 分鐘前". Empty if the text is not a time. */
export function relativeFromNow(iso: string, now: Date): string {
  const moment = parseToDate(iso);
  // The locale is set for this one call, because other users of the library keep their own.
  return moment ? dayjs(moment).locale('zh-tw').from(now) : '';
}

/** The date and time on the device's own clock. */
export function fullDateTime(iso: string): string {
  const moment = parseToDate(iso);
  return moment ? dayjs(moment).format('YYYY/MM/DD HH:mm') : '';
}
