/*
 * Edits a time through the shared `SegmentField` by handing it a table of rules. The core
 * functions in that table do the work on the segments, while the labels and the spoken text are
 * made here.
 */
import type { PickedTime } from '@velmora/core/datetime/datetime-field';
import {
  sameTime,
  stepTimeSegment,
  TIME_SEGMENT_PARTS,
  timeOf,
  timeSegmentRange,
  timeSegmentsOf,
  timeSegmentText,
  typeTimeDigit,
  type TimeSegmentPart,
} from '@velmora/core/datetime/time-segments';
import { SegmentField, type SegmentFieldProps, type SegmentRules } from './segment-field';

const PART_LABELS = { hour: '時', minute: '分' };

/** An input for a time, with hour and minute as separate parts. */
export function TimeSegmentField(props: SegmentFieldProps<PickedTime>) {
  return <SegmentField {...props} rules={timeRules(props.placeholder)} clearLabel="清除時間" />;
}

function timeRules(placeholder: PickedTime): SegmentRules<TimeSegmentPart, PickedTime> {
  return {
    parts: TIME_SEGMENT_PARTS,
    separator: ':',
    labels: PART_LABELS,
    segmentsOf: timeSegmentsOf,
    valueOf: timeOf,
    isSame: sameTime,
    textOf: timeSegmentText,
    rangeOf: timeSegmentRange,
    spoken: partValueText,
    type: typeTimeDigit,
    // `SegmentField` calls this with three arguments, so the placeholder from the props is
    // captured here.
    step: (part, direction, segments) => stepTimeSegment(part, direction, segments, placeholder),
  };
}

/** Returns 「下午 2」 for the hour 14, for example. */
function partValueText(part: TimeSegmentPart, number: number): string {
  if (part === 'minute') return String(number);
  // Hours 0 and 12 both leave the remainder 0, which `|| 12` turns into 12: they are read as 「上午
  // 12」 and 「下午 12」.
  return `${number < 12 ? '上午' : '下午'} ${number % 12 || 12}`;
}
