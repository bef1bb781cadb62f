// The fields of a schedule are the same as those of a workflow's schedule trigger.

/** The fields of each mode, in the order of the form. */
export const FIELDS_OF_MODE = {
  every: ['everyCount', 'everyUnit'],
  daily: ['atHour', 'atMinute'],
  weekly: ['weekdays', 'atHour', 'atMinute'],
  cron: ['cron'],
} as const;

export type ScheduleMode = keyof typeof FIELDS_OF_MODE;

export const SCHEDULE_MODE_OPTIONS = [
  { value: 'every', label: '每隔一段時間' },
  { value: 'daily', label: '每天' },
  { value: 'weekly', label: '每週' },
  { value: 'cron', label: 'Cron 運算式' },
] as const satisfies readonly { value: ScheduleMode; label: string }[];

export const EVERY_UNIT_OPTIONS = [
  { value: 'minutes', label: '分鐘' },
  { value: 'hours', label: '小時' },
  { value: 'days', label: '天' },
] as const;

export type EveryUnit = (typeof EVERY_UNIT_OPTIONS)[number]['value'];

/** The values are the weekday numbers of a cron expression. */
export const WEEKDAY_OPTIONS = [
  { value: '1', label: '週一' },
  { value: '2', label: '週二' },
  { value: '3', label: '週三' },
  { value: '4', label: '週四' },
  { value: '5', label: '週五' },
  { value: '6', label: '週六' },
  { value: '0', label: '週日' },
] as const;

export const EVERY_COUNT_RANGE: Record<EveryUnit, { min: number; max: number }> = {
  minutes: { min: 1, max: 59 },
  hours: { min: 1, max: 23 },
  days: { min: 1, max: 31 },
};
export const HOUR_RANGE = { min: 0, max: 23 };
export const MINUTE_RANGE = { min: 0, max: 59 };
