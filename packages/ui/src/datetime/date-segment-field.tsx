/*
 * Supplies the general segment input with the rules for dates. The work on digits, ranges and
 * steps is done by functions of the core package; the rules bind some of them to the placeholder
 * date. The year gets extra care, because its digits may stop short of a whole year.
 */
import type { CalendarDate } from '@internationalized/date';
import {
  DATE_SEGMENT_PARTS,
  dateOf,
  sameDay,
  segmentRange,
  segmentsOf,
  segmentText,
  stepSegment,
  typeDigit,
  isYearCutShort,
  isYearMeant,
  wholeYear,
  type DateSegments,
  type DateSegmentPart,
} from '@velmora/core/datetime/date-segments';
import { SegmentField, type SegmentFieldProps, type SegmentRules } from './segment-field';

const PART_LABELS = { year: '年', month: '月', day: '日' };

/**
 * Brings up the clear button while the surrounding field is hovered or holds the focus.
 */
const INSIDE_CLEAR_CLASS =
  'hover-tool group-focus-within/field:hover-tool-shown group-hover/field:hover-tool-shown';

/** An input for a date, with year, month and day as separate parts. */
export function DateSegmentField(props: SegmentFieldProps<CalendarDate>) {
  return (
    <SegmentField
      {...props}
      rules={dateRules(props.placeholder)}
      clearLabel="清除日期"
      clearClassName={INSIDE_CLEAR_CLASS}
    />
  );
}

/**
 * Passes an empty year through, and returns the same object if nothing changes, so a new one
 * appears only for a year that was really completed.
 */
const withWholeYear = (segments: DateSegments): DateSegments => {
  const year = segments.year && wholeYear(segments.year);
  return year === segments.year ? segments : { ...segments, year };
};

function dateRules(placeholder: CalendarDate): SegmentRules<DateSegmentPart, CalendarDate> {
  return {
    parts: DATE_SEGMENT_PARTS,
    separator: '/',
    labels: PART_LABELS,
    segmentsOf,
    valueOf: dateOf,
    isSame: sameDay,
    textOf: segmentText,
    rangeOf: (part, segments) => segmentRange(part, segments, placeholder),
    spoken: (_, number) => String(number),
    type: (part, digit, segments, typing) => typeDigit(part, digit, segments, typing, placeholder),
    // Gives null while the typed year cannot yet be taken as meant. A month, a day or an empty
    // year is never held back here.
    completed: (part, segments) =>
      part !== 'year' || segments.year === null || isYearMeant(segments.year)
        ? withWholeYear(segments)
        : null,
    // Leaving the year settles it: one that was cut short gives null, and any other is made whole.
    afterLeaving(part, segments) {
      if (part !== 'year' || segments.year === null) return segments;
      return isYearCutShort(segments.year) ? null : withWholeYear(segments);
    },
    step: (part, direction, segments) => stepSegment(part, direction, segments, placeholder),
  };
}
