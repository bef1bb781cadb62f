import { Time, toCalendarDateTime, type CalendarDate, type CalendarDateTime } from '@internationalized/date';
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

/** What the open picker edits; it is stored only as the picker closes. */
export interface PickerDraft {
  start: CalendarDateTime | null;
  /** Of a range alone. */
  end: CalendarDateTime | null;
  /** Kept apart from the days, so that a new day keeps the time of its side. */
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

/** Reads a time limit of a field's settings, "09:00". */
export function parseClock(text: string | null | undefined): PickedTime | null {
  const [, hour, minute] = /^([01]\d|2[0-3]):([0-5]\d)(:\d\d)?$/.exec(text ?? '') ?? [];
  return hour && minute ? new Time(Number(hour), Number(minute)) : null;
}

export function datetimeDraftOf(
  value: DatetimeFieldValue,
  isRange: boolean,
  showsTime: boolean,
): PickerDraft {
  const start = readStart(value, isRange);
  const end = readEnd(value, isRange);
  return {
    start,
    end,
    startTime: showsTime ? timeOf(start) : null,
    endTime: showsTime ? timeOf(end) : null,
  };
}

/** The draft after the stored value changed: it follows on the sides that changed, and keeps the others. */
export function followedDraft(
  draft: PickerDraft,
  before: PickerDraft,
  after: PickerDraft,
  isRange: boolean,
): PickerDraft {
  const startMoved = !sameDateTime(before.start, after.start);
  const endMoved = isRange && !sameDateTime(before.end, after.end);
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

/** What a close stores, or undefined. A range that was stored out of order and left alone is not written again. */
export function closedValueOf(
  draft: PickerDraft,
  stored: DatetimeFieldValue,
  isRange: boolean,
): DatetimeFieldValue | undefined {
  if (committedValue(draft, stored, isRange) === undefined) return undefined;
  return committedValue(isRange ? rangeInOrder(draft) : draft, stored, isRange);
}

export function sameDraft(a: PickerDraft, b: PickerDraft): boolean {
  return (
    sameDateTime(a.start, b.start) &&
    sameDateTime(a.end, b.end) &&
    sameTime(a.startTime, b.startTime) &&
    sameTime(a.endTime, b.endTime)
  );
}

export function rangeInOrder(draft: PickerDraft): PickerDraft {
  const { start, end, startTime, endTime } = draft;
  if (!start || !end || end.compare(start) >= 0) return draft;
  return { start: end, end: start, startTime: endTime, endTime: startTime };
}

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
 * Moves the times into the window of allowed ones. Call it only once the person is done typing: the "1" of a "14" would
 * turn into 09:00. A time that was not changed stays as stored, since the window may have been set later.
 */
export function heldToWindow(draft: PickerDraft, stored: PickerDraft, window: TimeWindow): PickerDraft {
  const { startTime, endTime } = draft;
  const next = sameTime(startTime, stored.startTime) ? draft : withStartTime(draft, startTime, window);
  return sameTime(endTime, stored.endTime) ? next : withEndTime(next, endTime, window);
}

/** The times stay for the next day that is picked. On a same-day range one date drives both ends. */
export function clearedStartDate(draft: PickerDraft, sameDay: boolean): PickerDraft {
  return { ...draft, start: null, end: sameDay ? null : draft.end };
}

/**
 * A range of several days as the range calendar draws it: it begins with its start, and no later day comes first.
 * Only the days change places; each side keeps its time.
 */
export function settledRange(draft: PickerDraft): PickerDraft {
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
