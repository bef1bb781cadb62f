import { CalendarDateTime, fromAbsolute, toCalendarDate, toZoned } from '@internationalized/date';
import { WEEKDAY_LABELS } from '../../datetime/calendar-grid';
import type { Conversation } from '../conversation';
import { getPlatformLabel } from '../customer';
import { siteNow } from '../../time/site-time';
import { serverTimeMs } from '../../time/time-words';

// A send time and `now` are ISO instants, and a zone is an IANA name. Unlike other chat times, send times are shown in
// the time zone of the person's own computer.

export const TOMORROW_AT_NINE_WORDS = '明天 09:00';
export const NEXT_MONDAY_AT_NINE_WORDS = '下週一 09:00';

export const FURTHEST_SEND_DAYS = 120;

const MINUTE_MS = 60_000;
const DAY_MS = 86_400_000;
const NINE_O_CLOCK = { hour: 9, minute: 0 };

export interface WallClock {
  year: number;
  month: number;
  day: number;
  hour: number;
  minute: number;
}

export function nowInstant(): string {
  return siteNow().toISOString();
}

export function tomorrowAtNine(now: string, zone: string): string {
  return customSendTime(dayIn(now, zone).add({ days: 1 }), NINE_O_CLOCK, zone);
}

/** On a Monday this is seven days ahead, and on a Sunday the next day. */
export function nextMondayAtNine(now: string, zone: string): string {
  const today = dayIn(now, zone);
  return customSendTime(today.add({ days: 7 - ((weekdayOf(today) + 6) % 7) }), NINE_O_CLOCK, zone);
}

/**
 * If the time is skipped by the change to summer time, it is moved forward. If it occurs twice, the earlier one is
 * used.
 */
export function customSendTime(
  { year, month, day }: Pick<WallClock, 'year' | 'month' | 'day'>,
  { hour, minute }: Pick<WallClock, 'hour' | 'minute'>,
  zone: string,
): string {
  return toZoned(new CalendarDateTime(year, month, day, hour, minute), zone, 'compatible').toAbsoluteString();
}

export function wallClockOf(sendAt: string, zone: string): WallClock {
  const { year, month, day, hour, minute } = fromAbsolute(msOf(sendAt), zone);
  return { year, month, day, hour, minute };
}

/** For example "1月5日（週一）". */
export function sendDateWords(sendAt: string, zone: string): string {
  const date = dayIn(sendAt, zone);
  return `${date.month}月${date.day}日（週${WEEKDAY_LABELS[weekdayOf(date)]}）`;
}

/** For example "1月5日（週一）09:00". */
export function sendTimeWords(sendAt: string, zone: string): string {
  const { hour, minute } = wallClockOf(sendAt, zone);
  return sendDateWords(sendAt, zone) + [hour, minute].map((part) => String(part).padStart(2, '0')).join(':');
}

export type SendTimeProblem = 'too-soon' | 'too-far';

export function sendTimeProblem(sendAt: string, now: string): SendTimeProblem | null {
  const ahead = msOf(sendAt) - msOf(now);
  if (ahead < MINUTE_MS) return 'too-soon';
  return ahead > FURTHEST_SEND_DAYS * DAY_MS ? 'too-far' : null;
}

export function sendTimeProblemWords(problem: SendTimeProblem): string {
  return problem === 'too-soon' ? '請選擇至少 1 分鐘之後的時間' : `最多只能排到 ${FURTHEST_SEND_DAYS} 天之後`;
}

/** The time at which the dialog for rescheduling starts. Null if the old time can no longer be chosen. */
export function rescheduleStart(initial: string | null | undefined, now: string): string | null {
  return initial && !sendTimeProblem(initial, now) ? initial : null;
}

/** Facebook and Instagram accept a reply only within 24 hours of the customer's last message. */
export function metaWindowWarning(
  chat: Pick<Conversation, 'external_platform' | 'last_customer_message_at'> | null | undefined,
  sendAt: string,
): string | null {
  if (chat?.external_platform !== 'facebook' && chat?.external_platform !== 'instagram') return null;
  const lastWritten = serverTimeMs(chat.last_customer_message_at);
  if (lastWritten === null || msOf(sendAt) - lastWritten <= DAY_MS) return null;
  return `屆時距離客戶的最後一則訊息已超過 24 小時，${getPlatformLabel(chat.external_platform)} 可能不會送出。`;
}

/** The site may send a time without a time zone. */
const msOf = (time: string) => serverTimeMs(time) ?? 0;

const dayIn = (time: string, zone: string) => toCalendarDate(fromAbsolute(msOf(time), zone));

/** 0 is Sunday. */
const weekdayOf = (date: ReturnType<typeof dayIn>) => date.toDate('UTC').getUTCDay();
