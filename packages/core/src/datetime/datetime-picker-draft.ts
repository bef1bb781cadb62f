import {
  isSameDay,
  Time,
  toCalendarDateTime,
  type CalendarDate,
  type CalendarDateTime,
} from '@internationalized/date';
import {
  clampTimeToWindow,
  type DatetimeFieldValue,
  type DatetimeMode,
  type PickedDate,
  type PickedTime,
} from './datetime-field';
import {
  committedValue,
  dayOf,
  readEnd,
  readStart,
  sameDateTime,
  sameDayPick,
  segmentText,
  timeOf,
  type SideTimes,
  type TimeWindow,
} from './datetime-picker-value';
import { sameTime } from './time-segments';

/** The values in the open picker. They are stored when it closes. */
export interface PickerDraft {
  start: CalendarDateTime | null;
  /** Only used for a range. */
  end: CalendarDateTime | null;
  /** Stored separately from the days, so that picking another day keeps the time. */
  startTime: PickedTime | null;
  endTime: PickedTime | null;
}

export const EMPTY_DRAFT: PickerDraft = { start: null, end: null, startTime: null, endTime: null };

export const PICKER_MIDNIGHT = new Time(0, 0);

export const DATETIME_PICKER_WORDS = { start: '開始', end: '結束', clear: '清除', done: '完成' };

const PLACEHOLDERS = { date: '選擇日期', datetime: '選擇日期和時間', range: '選擇開始和結束' };

export function pickerPlaceholder(mode: DatetimeMode): string {
  return PLACEHOLDERS[mode];
}

export function pickerShowsTime({ mode }: { mode: DatetimeMode }): boolean {
  return mode !== 'date';
}

/** Reads a time limit from a field's settings, such as "09:00". */
export function parseClock(text: string | null | undefined): PickedTime | null {
  const [, hour, minute] = /^([01]\d|2[0-3]):([0-5]\d)(:\d\d)?$/.exec(text ?? '') ?? [];
  return hour && minute ? new Time(Number(hour), Number(minute)) : null;
}

export function datetimeDraftOf(
  value: DatetimeFieldValue,
  isRange: boolean,
  showsTime: boolean,
  zone?: string,
): PickerDraft {
  const start = readStart(value, isRange, zone);
  const end = readEnd(value, isRange, zone);
  return {
    start,
    end,
    startTime: showsTime ? timeOf(start) : null,
    endTime: showsTime ? timeOf(end) : null,
  };
}

/** Updates the draft after the stored value was changed elsewhere. Only the side that changed is replaced. */
export function draftAfterOutsideChange(
  draft: PickerDraft,
  before: PickerDraft,
  after: PickerDraft,
  isRange: boolean,
  zone?: string,
): PickerDraft {
  const startMoved = !sameDateTime(before.start, after.start, zone);
  const endMoved = isRange && !sameDateTime(before.end, after.end, zone);
  if (!startMoved && !endMoved) return draft;
  const { start, startTime } = startMoved ? after : draft;
  const { end, endTime } = endMoved ? after : draft;
  return { start, end, startTime, endTime };
}

export function draftTexts(draft: PickerDraft, isRange: boolean, showsTime: boolean) {
  return {
    startText: segmentText(draft.start, draft.startTime, showsTime),
    endText: isRange ? segmentText(draft.end, draft.endTime, showsTime) : '',
  };
}

/**
 * The value to store when the picker closes, with the start of a range before its end. Undefined if nothing was changed,
 * even if the stored range has its end before its start.
 */
export function closedValueOf(
  draft: PickerDraft,
  stored: DatetimeFieldValue,
  isRange: boolean,
  zone?: string,
): DatetimeFieldValue | undefined {
  const changed = committedValue(draft, stored, isRange, zone);
  if (changed === undefined || !isRange) return changed;
  const ordered = rangeInOrder(draft);
  // An end without a time is stored as midnight, which is before the start of the same day.
  const moments = endsBeforeStart(ordered) ? { ...ordered, end: ordered.start } : ordered;
  return committedValue(moments, stored, isRange, zone);
}

export function sameDraft(a: PickerDraft, b: PickerDraft, zone?: string): boolean {
  return (
    sameDateTime(a.start, b.start, zone) &&
    sameDateTime(a.end, b.end, zone) &&
    sameTime(a.startTime, b.startTime) &&
    sameTime(a.endTime, b.endTime)
  );
}

/** Within one day, an end without a time stays the end. */
export function rangeInOrder(draft: PickerDraft): PickerDraft {
  const { start, end, startTime, endTime } = draft;
  if (!endsBeforeStart(draft) || (!endTime && isSameDay(start!, end!))) return draft;
  return { start: end, end: start, startTime: endTime, endTime: startTime };
}

const endsBeforeStart = ({ start, end }: PickerDraft) =>
  start !== null && end !== null && end.compare(start) < 0;

export function atPickedDate(date: PickedDate, time: PickedTime | null): CalendarDateTime;
export function atPickedDate(date: PickedDate | null, time: PickedTime | null): CalendarDateTime | null;
export function atPickedDate(date: PickedDate | null, time: PickedTime | null): CalendarDateTime | null {
  return date && toCalendarDateTime(date, time ?? PICKER_MIDNIGHT);
}

export function withStartTime(draft: PickerDraft, time: PickedTime | null, window: TimeWindow): PickerDraft {
  const startTime = time && clampTimeToWindow(time, window.min, window.max);
  return { ...draft, startTime, start: atPickedDate(draft.start, startTime) };
}

export function withEndTime(draft: PickerDraft, time: PickedTime | null, window: TimeWindow): PickerDraft {
  const endTime = time && clampTimeToWindow(time, window.min, window.max);
  return { ...draft, endTime, end: atPickedDate(draft.end, endTime) };
}

/**
 * Moves the times into the allowed range. Call it only when the person has finished typing, because otherwise the "1"
 * of "14" would become 09:00. A time that was not changed is kept, even if the allowed range was set later.
 */
export function clampedToWindow(draft: PickerDraft, stored: PickerDraft, window: TimeWindow): PickerDraft {
  const { startTime, endTime } = draft;
  const next = sameTime(startTime, stored.startTime) ? draft : withStartTime(draft, startTime, window);
  return sameTime(endTime, stored.endTime) ? next : withEndTime(next, endTime, window);
}

/** The time is kept for the next day that is picked. In a range within one day, both sides share the date. */
export function clearedStartDate(draft: PickerDraft, sameDay: boolean): PickerDraft {
  return { ...draft, start: null, end: sameDay ? null : draft.end };
}

/** Puts the days of a range in order. The times stay on their sides. */
export function withDaysInOrder(draft: PickerDraft): PickerDraft {
  const { start, end, startTime, endTime } = draft;
  if (!end) return draft;
  if (!start) return { ...draft, start: atPickedDate(end, startTime), end: null };
  if (dayOf(end).compare(dayOf(start)) >= 0) return draft;
  return { ...draft, start: atPickedDate(end, startTime), end: atPickedDate(start, endTime) };
}

export function sameDayDraft(date: CalendarDate | null, times: SideTimes, window: TimeWindow): PickerDraft {
  const typed = { startTime: times.start, endTime: times.end };
  if (!date) return { ...EMPTY_DRAFT, ...typed };
  const pick = sameDayPick(date, times, window, PICKER_MIDNIGHT);
  const hasWindow = window.min !== null || window.max !== null;
  return { ...pick.draft, ...(hasWindow ? { startTime: pick.times.start, endTime: pick.times.end } : typed) };
}
