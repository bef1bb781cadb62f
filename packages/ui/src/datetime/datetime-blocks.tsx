/*
 * Arranges the date and time inputs for the three shapes of a value: one date, a range over
 * several days, and a range within one day. Each block is controlled: it gets the whole draft, and
 * every change is reported as a new whole draft. The two helpers at the end build the props that
 * the blocks share, and a block replaces those that work differently for it.
 */
import type { CalendarDate } from '@internationalized/date';
import {
  atPickedDate,
  clearedStartDate,
  DATETIME_PICKER_WORDS,
  sameDayDraft,
  withEndTime,
  withStartTime,
  type PickerDraft,
} from '@velmora/core/datetime/datetime-picker-draft';
import { dayOf, NO_WINDOW, type TimeWindow } from '@velmora/core/datetime/datetime-picker-value';
import { DatetimeFields, type DatetimeFieldsProps } from './datetime-fields';
import { LabelledRow } from './labelled-row';

export interface DatetimeBlockProps {
  draft: PickerDraft;
  placeholderDate: CalendarDate;
  /**
   * Called at each change with the draft as it was typed. Its dates may be in the wrong order, or its times outside
   * of the allowed ones.
   */
  onDraft: (draft: PickerDraft) => void;
}

/** The inputs for a single date. */
export function OneValueBlock({ showsTime, ...block }: DatetimeBlockProps & { showsTime: boolean }) {
  // Without a time, the date is the only child of the grid and spreads over both columns.
  return <DatetimeFields {...startFields(block)} showTime={showsTime} className="*:only:col-span-2" />;
}

/** The inputs for a range over several days. */
export function RangeBlock({ showsTime, ...block }: DatetimeBlockProps & { showsTime: boolean }) {
  // The end gets its date callbacks in this block, since no other block has a separate date for
  // it. Clearing that date leaves endTime in the draft, so a day chosen later is combined with the
  // same time again.
  const { draft, onDraft } = block;
  return (
    <div className="flex flex-col gap-2">
      <LabelledRow label={DATETIME_PICKER_WORDS.start}>
        <DatetimeFields {...startFields(block)} showTime={showsTime} />
      </LabelledRow>
      <LabelledRow label={DATETIME_PICKER_WORDS.end}>
        <DatetimeFields
          {...endFields(block)}
          showTime={showsTime}
          onDateChange={(date) => onDraft({ ...draft, end: atPickedDate(date, draft.endTime) })}
          onClearDate={() => onDraft({ ...draft, end: null })}
        />
      </LabelledRow>
    </div>
  );
}

/** The inputs for a range within one day, with one date for both times. */
export function SameDayBlock({ timeWindow, ...block }: DatetimeBlockProps & { timeWindow: TimeWindow }) {
  // The single date stands for both ends, so its callbacks come after the spread and replace the
  // ones from startFields, which would change the start alone.
  const { draft, onDraft } = block;
  // Handed over with a new date, so that changing the day does not lose times that were already
  // typed.
  const times = { start: draft.startTime, end: draft.endTime };
  return (
    <div className="flex flex-col gap-2">
      <LabelledRow label={DATETIME_PICKER_WORDS.start}>
        <DatetimeFields
          {...startFields(block)}
          onDateChange={(date) => onDraft(sameDayDraft(date, times, timeWindow))}
          onClearDate={() => onDraft(clearedStartDate(draft, true))}
        />
      </LabelledRow>
      <LabelledRow label={DATETIME_PICKER_WORDS.end}>
        <DatetimeFields {...endFields(block)} showDate={false} className="*:col-start-2" />
      </LabelledRow>
    </div>
  );
}

/**
 * Times are passed on with NO_WINDOW, that is, without applying limits while somebody types. With
 * 09:00 as the earliest time, the first digit of 14 would already be an hour too early and would
 * be corrected before the 4 arrives. The limits follow when the input is left or the picker
 * closes.
 */
function startFields({ draft, placeholderDate, onDraft }: DatetimeBlockProps): DatetimeFieldsProps {
  return {
    date: dayOf(draft.start),
    time: draft.startTime,
    placeholderDate,
    onDateChange: (date) => onDraft({ ...draft, start: atPickedDate(date, draft.startTime) }),
    onTimeChange: (time) => onDraft(withStartTime(draft, time, NO_WINDOW)),
    onClearDate: () => onDraft(clearedStartDate(draft, false)),
    onClearTime: () => onDraft(withStartTime(draft, null, NO_WINDOW)),
  };
}

/**
 * Has no callbacks for the date: the range over several days adds its own, and the range within
 * one day hides the date input.
 */
function endFields({ draft, placeholderDate, onDraft }: DatetimeBlockProps): DatetimeFieldsProps {
  return {
    date: dayOf(draft.end),
    time: draft.endTime,
    placeholderDate,
    onTimeChange: (time) => onDraft(withEndTime(draft, time, NO_WINDOW)),
    onClearTime: () => onDraft(withEndTime(draft, null, NO_WINDOW)),
  };
}
