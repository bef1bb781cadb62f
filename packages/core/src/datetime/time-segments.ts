import { Time } from '@internationalized/date';
import type { PickedTime } from './datetime-field';
import { cycled, OPEN_TYPING, type Segments, type SegmentTyping, type TypedSegments } from './segment-typing';

export type TimeSegmentPart = 'hour' | 'minute';
export type TimeSegments = Segments<TimeSegmentPart>;

export const TIME_SEGMENT_PARTS: readonly TimeSegmentPart[] = ['hour', 'minute'];
export const EMPTY_PART = '––';
export const EMPTY_TIME_SEGMENTS: TimeSegments = { hour: null, minute: null };

/** The largest number that typing may reach. Who types 24 means the last hour of the day. */
export const TYPED_MAX = { hour: 24, minute: 59 };

const RANGES = { hour: { min: 0, max: 23 }, minute: { min: 0, max: 59 } };

export function timeSegmentsOf(time: PickedTime | null): TimeSegments {
  return time ? { hour: time.hour, minute: time.minute } : EMPTY_TIME_SEGMENTS;
}

export function timeOf({ hour, minute }: TimeSegments): PickedTime | null {
  return hour === null || minute === null ? null : new Time(hour, minute);
}

export function sameTime(a: PickedTime | null, b: PickedTime | null): boolean {
  return a && b ? a.compare(b) === 0 : a === b;
}

export function timeSegmentText(part: TimeSegmentPart, segments: TimeSegments): string {
  return segments[part]?.toString().padStart(2, '0') ?? EMPTY_PART;
}

export function timeSegmentRange(part: TimeSegmentPart) {
  return RANGES[part];
}

/** Unlike a day, an hour or a minute may be 0. The focus moves on as soon as no further digit could follow. */
export function typeTimeDigit(
  part: TimeSegmentPart,
  digit: number,
  segments: TimeSegments,
  typing: SegmentTyping,
): TypedSegments<TimeSegmentPart> {
  const before = typing.hasLeftFocus ? null : segments[part];
  const joined = (before ?? 0) * 10 + digit;
  const isSecond = before !== null && joined <= TYPED_MAX[part];
  const value = Math.min(isSecond ? joined : digit, RANGES[part].max);
  return {
    segments: { ...segments, [part]: value },
    typing: OPEN_TYPING,
    moveToNext: isSecond || digit > Math.floor(TYPED_MAX[part] / 10),
  };
}

/** Moves a part by one, round from one end to the other. An empty minute becomes 0 going up, and 59 going down. */
export function stepTimeSegment(
  part: TimeSegmentPart,
  direction: -1 | 1,
  segments: TimeSegments,
  placeholder: PickedTime,
): TimeSegments {
  const number = segments[part];
  const { min, max } = RANGES[part];
  if (number !== null) return { ...segments, [part]: cycled(number, direction, min, max) };
  return { ...segments, [part]: part === 'hour' ? placeholder.hour : direction > 0 ? min : max };
}
