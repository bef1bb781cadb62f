import { Time } from '@internationalized/date';
import type { PickedTime } from './datetime-field';
import { cycled, OPEN_TYPING, type Segments, type SegmentTyping, type TypedSegments } from './segment-typing';

export type TimeSegmentPart = 'hour' | 'minute';
export type TimeSegments = Segments<TimeSegmentPart>;

export const TIME_SEGMENT_PARTS: readonly TimeSegmentPart[] = ['hour', 'minute'];
export const EMPTY_PART = '––';
export const EMPTY_TIME_SEGMENTS: TimeSegments = { hour: null, minute: null };

/** The highest numbers that can be typed. 24 becomes the last hour of the day. */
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

/**
 * Unlike a day, an hour or a minute may be 0. The focus moves to the next part as soon as no further digit is possible.
 */
export function typeTimeDigit(
  part: TimeSegmentPart,
  digit: number,
  segments: TimeSegments,
  typing: SegmentTyping,
): TypedSegments<TimeSegmentPart> {
  const before = typing.replacesValue ? null : segments[part];
  const joined = (before ?? 0) * 10 + digit;
  const isSecond = before !== null && joined <= TYPED_MAX[part];
  const value = Math.min(isSecond ? joined : digit, RANGES[part].max);
  return {
    segments: { ...segments, [part]: value },
    typing: OPEN_TYPING,
    moveToNext: isSecond || digit > Math.floor(TYPED_MAX[part] / 10),
  };
}

/**
 * Changes a part by one. After the end of its range it continues at the other end. An empty minute becomes 0 with the
 * up arrow, and 59 with the down arrow.
 */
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
