import type { WeekStart } from '../datetime/calendar-grid';
import { knownValueOf } from '../value/known-value-of';
import type { LocalMemory } from '../platform/platform-interfaces';
import { isKnownZone } from './time-zones';

export const CALENDAR_SETTINGS_WORDS = {
  timeZone: '時區',
  followDevice: '跟隨裝置',
  weekStart: '每週的第一天',
  titleFormat: '標題的月份格式',
};

export const WEEK_STARTS: readonly { weekStart: WeekStart; label: string }[] = [
  { weekStart: 'monday', label: '星期一' },
  { weekStart: 'sunday', label: '星期日' },
];

/** Each is called by how it writes October 2026. Only the phone's calendar has such a title. */
export const CALENDAR_TITLE_FORMATS = [
  { format: 'year-slash-month', label: '2026/10' },
  { format: 'short-year-slash-month', label: '26/10' },
  { format: 'words', label: '2026 年 10 月' },
] as const;

export interface CalendarSettings {
  /** Null follows the device. */
  timeZone: string | null;
  weekStart: WeekStart;
  titleFormat: (typeof CALENDAR_TITLE_FORMATS)[number]['format'];
}

export const DEFAULT_CALENDAR_SETTINGS: CalendarSettings = {
  timeZone: null,
  weekStart: 'monday',
  titleFormat: 'year-slash-month',
};

/** Where the device keeps each of them. */
export const CALENDAR_SETTINGS_KEYS: Record<keyof CalendarSettings, string> = {
  timeZone: 'calendar:timeZone',
  weekStart: 'calendar:weekStart',
  titleFormat: 'calendar:titleFormat',
};

/** The texts as the device keeps them. Null for what was never set. */
export type KeptCalendarSettings = Record<keyof CalendarSettings, string | null>;

export function keptCalendarSettings(memory: Pick<LocalMemory, 'read'>): KeptCalendarSettings {
  const read = (setting: keyof CalendarSettings) => memory.read(CALENDAR_SETTINGS_KEYS[setting]);
  return { timeZone: read('timeZone'), weekStart: read('weekStart'), titleFormat: read('titleFormat') };
}

export function calendarSettingsOf({
  timeZone,
  weekStart,
  titleFormat,
}: KeptCalendarSettings): CalendarSettings {
  const weekStarts = WEEK_STARTS.map((offered) => offered.weekStart);
  const titleFormats = CALENDAR_TITLE_FORMATS.map(({ format }) => format);
  return {
    timeZone: timeZone && isKnownZone(timeZone) ? timeZone : DEFAULT_CALENDAR_SETTINGS.timeZone,
    weekStart: knownValueOf(weekStart, weekStarts) ?? DEFAULT_CALENDAR_SETTINGS.weekStart,
    titleFormat: knownValueOf(titleFormat, titleFormats) ?? DEFAULT_CALENDAR_SETTINGS.titleFormat,
  };
}

/** Keeps what `change` names, and leaves the rest. */
export function writeCalendarSettings(
  memory: Pick<LocalMemory, 'write' | 'forget'>,
  change: Partial<CalendarSettings>,
): void {
  for (const setting of Object.keys(change) as (keyof CalendarSettings)[]) {
    const value = change[setting];
    if (value === undefined) continue;
    if (value === null) memory.forget(CALENDAR_SETTINGS_KEYS[setting]);
    else memory.write(CALENDAR_SETTINGS_KEYS[setting], value);
  }
}
