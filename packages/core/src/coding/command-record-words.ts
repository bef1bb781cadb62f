import { parseToDate } from '../conversation/format';
import { deviceTimeText } from '../time/device-time-text';

export const exitCodeWords = (exitCode: number) => `結束代碼 ${exitCode}`;

/** "2026/11/29 09:30:05" in the device's time zone. A text that is no time is returned as it is. */
export function commandRecordTime(iso: string): string {
  const moment = parseToDate(iso);
  return moment ? deviceTimeText(moment, '/') : iso;
}
