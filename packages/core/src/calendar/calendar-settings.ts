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

/** Each format is labelled with October 2026. Only the calendar on phones has such a title. */
const CALENDAR_TITLE_FORMATS = [
  { format: 'year-slash-month', label: '2026/10' },
  { format: 'short-year-slash-month', label: '26/10' },
  { format: 'words', label: '2026 年 10 月' },
] as const;

export interface CalendarSettings {
  /** Null to use the device's time zone. */
  timeZone: string | null;
  weekStart: WeekStart;
  titleFormat: (typeof CALENDAR_TITLE_FORMATS)[number]['format'];
}

export const DEFAULT_CALENDAR_SETTINGS: CalendarSettings = {
  timeZone: null,
  weekStart: 'monday',
  titleFormat: 'year-slash-month',
};

/** The keys under which the device stores the settings. */
export const CALENDAR_SETTINGS_KEYS: Record<keyof CalendarSettings, string> = {
  timeZone: 'calendar:timeZone',
  weekStart: 'calendar:weekStart',
  titleFormat: 'calendar:titleFormat',
};

/** The stored texts. Null for a setting that was never changed. */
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

/** Stores only the settings in `change`. Returns false if the device could not store them all, as when it is full. */
export function writeCalendarSettings(
  memory: Pick<LocalMemory, 'write' | 'forget'>,
  change: Partial<CalendarSettings>,
): boolean {
  try {
    for (const setting of Object.keys(change) as (keyof CalendarSettings)[]) {
      const value = change[setting];
      if (value === undefined) continue;
      if (value === null) memory.forget(CALENDAR_SETTINGS_KEYS[setting]);
      else memory.write(CALENDAR_SETTINGS_KEYS[setting], value);
    }
    return true;
  } catch {
    return false;
  }
}
