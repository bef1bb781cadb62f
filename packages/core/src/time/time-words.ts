import { atFirstUse } from '../value/at-first-use';

/**
 * The site's time zone. Chats show their times in it, whatever the computer's own. Only the send times of scheduled
 * messages are shown in the computer's.
 */
export const DISPLAY_TIME_ZONE = 'Asia/Taipei';

/** The time zone of stored times that do not contain one. */
export const STORED_TIME_OFFSET = '+08:00';

type TimeText = string | null | undefined;

const ZONE_MARKER = /(?:Z|[+-]\d{2}:?\d{2})$/i;
const DATE_TIME = /^(\d{4}-\d{2}-\d{2})[T ](\d{2}:\d{2}(?::\d{2}(?:\.\d+)?)?)(?:Z|([+-]\d{2}):?(\d{2}))$/i;
const DAY_MS = 86_400_000;

// The Swedish locale writes a time as "2026-09-11 20:37:00".
const clock = atFirstUse(
  () =>
    new Intl.DateTimeFormat('sv-SE', {
      timeZone: DISPLAY_TIME_ZONE,
      dateStyle: 'short',
      timeStyle: 'medium',
    }),
);
const numericDate = atFirstUse(() => new Intl.DateTimeFormat('zh-TW', { timeZone: DISPLAY_TIME_ZONE }));
const longDate = atFirstUse(
  () => new Intl.DateTimeFormat('zh-TW', { timeZone: DISPLAY_TIME_ZONE, dateStyle: 'long' }),
);

/** Reads a time with a zone marker, or one without, which is in the site's own time zone. */
export function parseToDate(dateString: TimeText): Date | null {
  const text = dateString?.trim();
  if (!text) return null;
  const marked = ZONE_MARKER.test(text) ? text : `${text.replace(' ', 'T')}${STORED_TIME_OFFSET}`;
  const [, date, time, hours, minutes] = DATE_TIME.exec(marked) ?? [];
  const moment = new Date(`${date}T${time}${hours ? `${hours}:${minutes}` : 'Z'}`);
  return Number.isNaN(moment.getTime()) ? null : moment;
}

export function serverTimeMs(dateString: TimeText): number | null {
  return parseToDate(dateString)?.getTime() ?? null;
}

/** The same text for all moments of one day. */
export function dateKeyOf(moment: Date): string {
  return clock().format(moment).slice(0, 10);
}

export function getDateKey(dateString: TimeText): string {
  return words(dateString, dateKeyOf);
}

/** The time of a row in a conversation list. */
export function formatRelativeTime(dateString: TimeText, now: Date): string {
  return words(dateString, (moment) => {
    const days = Math.round((Date.parse(dateKeyOf(now)) - Date.parse(dateKeyOf(moment))) / DAY_MS);
    if (days <= 0) return timeOf(moment);
    if (days === 1) return '昨天';
    return days < 7 ? `${days} 天前` : numericDate().format(moment);
  });
}

/** The day and the time of a row in a log: "今天 10:42", "10/06 09:00". */
export function formatDayAndTime(dateString: TimeText, now: Date): string {
  return words(dateString, (moment) => {
    const [day, today] = [dateKeyOf(moment), dateKeyOf(now)];
    const time = timeOf(moment);
    if (day === today) return `今天 ${time}`;
    if (Date.parse(today) - Date.parse(day) === DAY_MS) return `昨天 ${time}`;
    const isThisYear = day.slice(0, 4) === today.slice(0, 4);
    return `${(isThisYear ? day.slice(5) : day).replaceAll('-', '/')} ${time}`;
  });
}

export function formatTime(dateString: TimeText): string {
  return words(dateString, timeOf);
}

export function formatFullTime(dateString: TimeText): string {
  return words(dateString, (moment) => clock().format(moment));
}

/** The date that stands between two days in a message list. */
export function formatDate(dateString: TimeText): string {
  return words(dateString, (moment) => longDate().format(moment));
}

function words(dateString: TimeText, write: (moment: Date) => string): string {
  const moment = parseToDate(dateString);
  return moment ? write(moment) : '';
}

function timeOf(moment: Date): string {
  return clock().format(moment).slice(11, 16);
}
