import type { CalendarDate } from '@internationalized/date';
import { isInMonth, type DayRange } from '@velmora/core/datetime/calendar-grid';
import type { DatetimeFieldValue, DatetimeMode } from '@velmora/core/datetime/datetime-field';
import {
  atPickedDate,
  closedValueOf,
  datetimeDraftOf,
  draftTexts,
  EMPTY_DRAFT,
  draftAfterOutsideChange,
  clampedToWindow,
  parseClock,
  pickerPlaceholder,
  pickerShowsTime,
  rangeInOrder,
  sameDayDraft,
  sameDraft,
  withDaysInOrder,
  type PickerDraft,
} from '@velmora/core/datetime/datetime-picker-draft';
import { dayOf, NO_WINDOW, sameDateTime } from '@velmora/core/datetime/datetime-picker-value';
import { useToday } from '@velmora/hooks/shared/use-today';
import { useState, type FocusEvent } from 'react';
import { Calendar } from './calendar';
import { OneValueBlock, RangeBlock, SameDayBlock } from './datetime-blocks';
import { focusLeaves } from '../focus-leaves';
import { PickerField } from './picker-field';
import { RangeCalendar } from './range-calendar';

export interface DatetimePickerProps {
  id?: string;
  /** The name of the field, if it has no visible label. */
  label?: string;
  value: DatetimeFieldValue;
  mode: DatetimeMode;
  /** Shows both ends of a range on one line. */
  wide?: boolean;
  /** Whether a range must be within one day, and between these times. */
  sameDay?: boolean;
  minTime?: string | null;
  maxTime?: string | null;
  disabled?: boolean;
  placeholder?: string;
  /** The time zone in which the value is shown and picked, if it is not that of the device. */
  zone?: string;
  onChange: (value: DatetimeFieldValue) => void;
}

/**
 * The field for a date, a date with a time, or a range. The open picker changes only a draft. It is saved when the
 * picker closes, if it is different.
 */
export function DatetimePicker({
  id,
  label,
  value,
  mode,
  wide = false,
  sameDay = false,
  minTime = null,
  maxTime = null,
  disabled = false,
  placeholder = pickerPlaceholder(mode),
  zone,
  onChange,
}: DatetimePickerProps) {
  const isRange = mode === 'range';
  const isSameDay = isRange && sameDay;
  const isSeveralDays = isRange && !sameDay;
  const showsTime = pickerShowsTime({ mode });
  const timeWindow = isSameDay ? { min: parseClock(minTime), max: parseClock(maxTime) } : NO_WINDOW;
  const draftOf = (stored: DatetimeFieldValue) => datetimeDraftOf(stored, isRange, showsTime, zone);

  const [draft, setDraft] = useState(() => draftOf(value));
  const [shownValue, setShownValue] = useState(value);
  const [isOpen, setIsOpen] = useState(false);
  const today = useToday(zone);
  const placeholderDate = dayOf(draft.start) ?? today;
  const [month, showMonth] = useState(placeholderDate);
  const [monthView, setMonthView] = useState(false);

  if (value !== shownValue) {
    setShownValue(value);
    setDraft(draftAfterOutsideChange(draft, draftOf(shownValue), draftOf(value), isRange, zone));
  }

  const move = (next: PickerDraft) => {
    if (sameDraft(next, draft, zone)) return;
    setDraft(next);
    const hasMoved = !sameDateTime(next.start, draft.start, zone);
    if (next.start && hasMoved && !isInMonth(dayOf(next.start), month)) showMonth(dayOf(next.start));
  };

  /** Sorts the draft and applies its limits. An unchanged draft is returned as it is, even if it is invalid. */
  const sortedAndLimited = (next: PickerDraft) => {
    const stored = draftOf(value);
    if (!isRange || sameDraft(next, stored, zone)) return next;
    return isSameDay ? clampedToWindow(next, stored, timeWindow) : withDaysInOrder(next);
  };

  const pick = (next: PickerDraft) => move(rangeInOrder(sortedAndLimited(next)));

  const pickDay = (date: CalendarDate | null) =>
    pick(
      isSameDay
        ? sameDayDraft(date, { start: draft.startTime, end: draft.endTime }, timeWindow)
        : { ...draft, start: atPickedDate(date, draft.startTime) },
    );

  const pickRange = ({ start, end }: DayRange) =>
    pick({ ...draft, start: atPickedDate(start, draft.startTime), end: atPickedDate(end, draft.endTime) });

  const leaveBoxes = (event: FocusEvent<HTMLElement>) => {
    // A range over several days is sorted once the focus leaves all inputs, because a person who types a later start
    // will change the end next. Within one day, a time is limited as soon as its own input is left.
    const boxes = isSeveralDays ? event.currentTarget : event.target.closest('[role=group]');
    // While the twelve months are shown, the days are not, so the draft is sorted later. The month stays, because the
    // person may be pressing one of its days.
    if (!monthView && boxes && focusLeaves(boxes, event)) setDraft(sortedAndLimited(draft));
  };

  const close = (last: PickerDraft) => {
    const stored = closedValueOf(last, value, isRange, zone);
    setIsOpen(false);
    // A time without a date is not saved, and is kept here until a date is picked.
    setDraft(stored === undefined ? last : draftOf(stored));
    if (stored !== undefined) onChange(stored);
  };

  const changeOpen = (open: boolean) => {
    if (!open) return close(sortedAndLimited(draft));
    showMonth(placeholderDate);
    setMonthView(false);
    setIsOpen(true);
  };

  const block = { draft, placeholderDate, onDraft: move };
  const calendar = { month, today, onMonthChange: showMonth };

  return (
    <PickerField
      id={id}
      label={label}
      {...draftTexts(draft, isRange, showsTime)}
      wide={wide}
      placeholder={placeholder}
      disabled={disabled}
      open={isOpen}
      onOpenChange={changeOpen}
      onClearDraft={() => close(EMPTY_DRAFT)}
      onClearField={() => {
        setIsOpen(false);
        setDraft(EMPTY_DRAFT);
        onChange(null);
      }}
    >
      <div onBlur={leaveBoxes}>
        {!isRange && <OneValueBlock {...block} showsTime={showsTime} />}
        {isSeveralDays && <RangeBlock {...block} showsTime={showsTime} />}
        {isSameDay && <SameDayBlock {...block} timeWindow={timeWindow} />}
      </div>
      {isSeveralDays ? (
        <RangeCalendar
          {...calendar}
          start={dayOf(draft.start)}
          end={dayOf(draft.end)}
          onChange={pickRange}
          monthView={monthView}
          onMonthViewChange={setMonthView}
        />
      ) : (
        <Calendar
          {...calendar}
          value={dayOf(draft.start)}
          onChange={pickDay}
          onToday={() => pickDay(today)}
        />
      )}
    </PickerField>
  );
}
