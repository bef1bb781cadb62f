/*
 * Draws the date and time controls for one example page: typed segments, closed and opened
 * pickers, and bare calendars. Wrappers keep each value in state, with `null` for nothing chosen,
 * and pass it down together with its setter. The dates are constants, so the chosen values don't
 * depend on the day of the run. Calendars and segment fields work with calendar objects, while the
 * pickers get ISO strings.
 */
import { CalendarDate, Time } from '@internationalized/date';
import type { DayRange } from '@velmora/core/datetime/calendar-grid';
import type { DatetimeFieldValue, DatetimeRange } from '@velmora/core/datetime/datetime-field';
import { Label } from '@velmora/ui/form/label';
import { Calendar } from '@velmora/ui/datetime/calendar';
import { DateRangePicker } from '@velmora/ui/datetime/date-range-picker';
import { DateSegmentField } from '@velmora/ui/datetime/date-segment-field';
import { DatetimePicker, type DatetimePickerProps } from '@velmora/ui/datetime/datetime-picker';
import { RangeCalendar } from '@velmora/ui/datetime/range-calendar';
import { TimeSegmentField } from '@velmora/ui/datetime/time-segment-field';
import { SelectGroup } from '@velmora/ui/form/select/select-group';
import { TextInput } from '@velmora/ui/form/text-box/text-input';
import { useId, useState } from 'react';
import type { ExampleGroup } from './example-group';

/**
 * Months count from 1 in `CalendarDate`, unlike in `Date`, so 9 is September. The same day serves
 * as today in the calendars and as the placeholder of the date fields.
 */
const TODAY = new CalendarDate(2026, 9, 17);
const COLUMN = 'flex flex-col gap-2';

function DateField({ start }: { start: CalendarDate | null }) {
  const [date, setDate] = useState(start);
  return (
    <DateSegmentField value={date} placeholder={TODAY} onChange={setDate} onClear={() => setDate(null)} />
  );
}

/**
 * `new Time(0)` is midnight and serves only as the placeholder; an empty field still has the value
 * `null`.
 */
function TimeField({ start }: { start: Time | null }) {
  const [time, setTime] = useState(start);
  return (
    <TimeSegmentField
      value={time}
      placeholder={new Time(0)}
      onChange={setTime}
      onClear={() => setTime(null)}
    />
  );
}

function Typed() {
  return (
    <div className={COLUMN}>
      <div className="flex gap-2">
        <DateField start={TODAY} />
        <TimeField start={new Time(9, 5)} />
      </div>
      <div className="flex gap-2">
        <DateField start={null} />
        <TimeField start={null} />
      </div>
    </div>
  );
}

/**
 * `useId` gives every picker its own id, so several on one page can each be tied to their label.
 * `mode="date"` stands before the spread and is only a default, while the id, value and setter
 * stand after it and can't be replaced by props.
 */
function Picker({
  start,
  label,
  ...props
}: Partial<DatetimePickerProps> & { label: string; start?: DatetimeFieldValue }) {
  const id = useId();
  const [value, setValue] = useState<DatetimeFieldValue>(start ?? null);
  return (
    <Label label={label} htmlFor={id}>
      <DatetimePicker mode="date" {...props} id={id} value={value} onChange={setValue} />
    </Label>
  );
}

/**
 * Text with a time but no zone is read as local time and then written as UTC. In a zone eight
 * hours ahead, '2026-09-17T14:05' becomes '2026-09-17T06:05:00.000Z'. The string differs between
 * zones, but the local clock time stays 14:05. Text that is no date makes `toISOString` throw
 * while the module loads.
 */
const at = (text: string) => new Date(text).toISOString();
/**
 * Starts and ends on one day, and lies between the 09:00 and 18:00 limits of the same-day example
 * that uses it.
 */
const meeting = { start: at('2026-09-17T09:30'), end: at('2026-09-17T11:00') };
const fair = { start: at('2026-09-07T00:00'), end: at('2026-09-10T18:00') };

function Pickers() {
  return (
    <div className={COLUMN}>
      <Picker label="日期" />
      <Picker label="日期和時間" mode="datetime" start={at('2026-09-17T14:05')} />
      <Picker label="停用" mode="datetime" start={at('2026-09-17T14:05')} disabled />
      <Picker label="區間" mode="range" start={fair} />
    </div>
  );
}

/**
 * Each wrapper carries the keys that open its picker, since the button to press is inside the
 * picker. The keys are split at single blanks: `'Tab '.repeat(15)` ends with a blank, so the third
 * entry gives Enter, fifteen Tabs and ArrowDown, 17 keys in all. That count depends on the tab
 * stops of the picker and must follow when they change.
 */
function Opened() {
  return (
    <div className={COLUMN}>
      <div data-keys="Enter">
        <Picker label="日期和時間" mode="datetime" start={at('2026-09-17T14:05')} />
      </div>
      <div data-keys="Enter">
        <Picker label="幾天" mode="range" wide start={fair} />
      </div>
      <div data-keys={`Enter ${'Tab '.repeat(15)}ArrowDown`}>
        <Picker label="還沒選結束" mode="range" wide start={{ ...fair, end: null }} />
      </div>
      <div data-keys="Enter">
        <Picker label="一天之內" mode="range" sameDay wide minTime="09:00" maxTime="18:00" start={meeting} />
      </div>
      <div data-keys="Enter">
        <Days />
      </div>
    </div>
  );
}

/**
 * The id is written out, which works because this component is drawn once on the page. A second
 * copy would need an id of its own.
 */
function Days() {
  const [value, setValue] = useState<DatetimeRange | null>(null);
  return (
    <Label label="篩選的日期" htmlFor="example-days">
      <DateRangePicker id="example-days" value={value} dateSeparator="/" wide onChange={setValue} />
    </Label>
  );
}

/** Shows that the closed picker looks like the other inputs of a form. */
function Neighbours() {
  return (
    <div className={COLUMN}>
      <Label label="名稱" htmlFor="example-name">
        <TextInput id="example-name" value="月初盤點" />
      </Label>
      <Label label="負責人" htmlFor="example-person">
        <SelectGroup id="example-person" value={1} options={[{ value: 1, label: '林雨晴' }]} clearable />
      </Label>
      <Picker label="時間" mode="datetime" start={at('2026-09-17T14:05')} />
    </div>
  );
}

function OneDay() {
  // `set` returns a new date and leaves `TODAY` alone. The chosen day is the 9th and today is the
  // 17th, so both marks can be seen apart.
  const [day, setDay] = useState<CalendarDate | null>(TODAY.set({ day: 9 }));
  // The month shown is kept apart from the chosen day, so turning pages doesn't change the choice.
  // `onToday` sets the day only; the month moves only through `onMonthChange`.
  const [month, setMonth] = useState(TODAY);
  return (
    <Calendar
      value={day}
      month={month}
      today={TODAY}
      onChange={setDay}
      onMonthChange={setMonth}
      onToday={() => setDay(TODAY)}
    />
  );
}

/**
 * The range is one state object, but the calendar takes its `start` and `end` as separate props,
 * hence the spread. `onChange` replaces both ends together.
 */
function SeveralDays({ start, monthView }: { start: DayRange; monthView?: boolean }) {
  const [range, setRange] = useState(start);
  const [month, setMonth] = useState(TODAY);
  return (
    <RangeCalendar
      {...range}
      month={month}
      today={TODAY}
      onChange={setRange}
      onMonthChange={setMonth}
      monthView={monthView}
    />
  );
}

/**
 * The functions in this list are created once, when the module loads. React therefore sees the
 * same component on each render of the page and keeps the state inside; a function made during
 * rendering would be mounted anew.
 */
export default [
  { title: '逐格輸入', Examples: Typed },
  { title: '日期欄位', Examples: Pickers },
  { title: '打開的欄位', Examples: Opened },
  { title: '選一天', Examples: OneDay },
  {
    title: '選幾天',
    Examples: () => <SeveralDays start={{ start: TODAY.set({ day: 7 }), end: TODAY.set({ day: 10 }) }} />,
  },
  { title: '選月份', Examples: () => <SeveralDays start={{ start: null, end: null }} monthView /> },
  { title: '和別的欄位在一起', Examples: Neighbours },
] satisfies ExampleGroup[];
