/*
 * Tests both pickers in a real browser, mostly by typing and clicking as a person would, and
 * checks the text of the field and the values reported to the owner. Most tests follow the same
 * path: open the picker, change the draft, then finish. The reported calls are usually compared as
 * a whole list, so a draft that leaked out early or a value saved twice would fail too.
 */
import type { DatetimeFieldValue, DatetimeRange } from '@velmora/core/datetime/datetime-field';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { compose } from '@velmora/test-kit/input-method';
import { useReportedValue } from '@velmora/test-kit/use-reported-value';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { ModalShell } from '../modal/modal-shell';
import { DateRangePicker } from './date-range-picker';
import { DatetimePicker, type DatetimePickerProps } from './datetime-picker';

/**
 * A date string with a clock and no zone is read as local time, so the expected values fit the
 * device's zone, whichever it is. For example, at(3, '09:05') is five past nine local time on July
 * 3, written in UTC.
 */
const at = (day: number, clock = '00:00') =>
  new Date(`2026-07-${String(day).padStart(2, '0')}T${clock}`).toISOString();
const range = (start: string, end: string | null) => ({ start, end });

const field = () => document.querySelector<HTMLElement>('[data-test=datetime-picker]')!;
const panel = () => document.querySelector<HTMLElement>('[role=dialog]');
/**
 * The character after the number ends the match, so that '7月2' does not also find the 20th to the
 * 29th.
 */
const day = (date: string) => page.getByRole('button', { name: new RegExp(`^2026年${date}日`) });
/**
 * A range has inputs of the same name for start and end, so the row has to be named too.
 */
const part = (row: string, name: string) =>
  page.getByRole('group', { name: row }).getByRole('spinbutton', { name });

// Fakes nothing but Date; real timers go on running, which polling needs. The time is one hour
// before midnight, so that a test can move on to the next day.
beforeEach(() => vi.useFakeTimers({ toFake: ['Date'], now: new Date('2026-07-24T23:00') }));
afterEach(() => vi.useRealTimers());

function Field({
  start = null,
  reported,
  ...props
}: Partial<DatetimePickerProps> & {
  start?: DatetimeFieldValue;
  reported?: (value: DatetimeFieldValue) => void;
}) {
  // Holds the value like an owner, so a reported value comes back to the picker as its new prop.
  const [value, change] = useReportedValue(start, reported);
  return <DatetimePicker mode="date" wide {...props} value={value} onChange={change} />;
}

async function open() {
  field().focus();
  await userEvent.keyboard('{Enter}');
  await expect.poll(panel).not.toBeNull();
}

/**
 * Closing is what saves, so checks of the reported value belong after this call. Waiting for the
 * panel to go lets a test open it again.
 */
async function finish() {
  await page.getByRole('button', { name: '完成' }).click();
  await expect.poll(panel).toBeNull();
}

test('typing the 15th as the end of a range keeps its start, although the first digit alone is a day before it', async () => {
  const reported = vi.fn();
  await render(<Field mode="range" start={range(at(10), null)} reported={reported} />);
  await open();
  await part('結束', '年').click();
  // The digits run on through the parts: 2026, then 7, then 15. After the 1, the end is July 1,
  // before the start on July 10; sorting at that moment would swap the two.
  await userEvent.keyboard('2026715');
  await finish();
  expect(reported.mock.calls).toEqual([[range(at(10), at(15))]]);
  expect(field()).toHaveTextContent('2026-07-10 ~ 2026-07-15');
});

// The rows mix separators, one-digit parts, times without a colon, and Tab between the inputs.
test.each([
  ['datetime', '2026/7/15 14:30', at(15, '14:30')],
  ['datetime', '2026-07-03 9:05', at(3, '09:05')],
  ['range', '2026/7/1 14:30 2026/7/15 16:00', range(at(1, '14:30'), at(15, '16:00'))],
  ['range', '2026/7/20{Tab}0900{Tab}2026/7/22{Tab}1700', range(at(20, '09:00'), at(22, '17:00'))],
] as const)('in a %s, %s can be typed in one go', async (mode, typed, stored) => {
  const reported = vi.fn();
  await render(<Field mode={mode} reported={reported} />);
  await open();
  // No input is clicked first, because opening already puts the focus into the first one.
  await userEvent.keyboard(typed);
  await finish();
  expect(reported.mock.calls).toEqual([[stored]]);
});

test('a range can be moved by typing both days, and is sorted when the inputs are left', async () => {
  const reported = vi.fn();
  await render(<Field mode="range" start={range(at(10), at(12))} reported={reported} />);
  await open();
  await part('開始', '日').click();
  // The draft now runs from the 20th to the 12th. If it were sorted on the way to the other row,
  // the start would be the 12th again and the typed 20 would be lost as a start.
  await userEvent.keyboard('20');
  await part('結束', '日').click();
  await userEvent.keyboard('25');
  await finish();
  expect(reported).toHaveBeenLastCalledWith(range(at(20), at(25)));

  await open();
  await part('結束', '日').click();
  await userEvent.keyboard('3');
  // Still unsorted, because the focus has not left the inputs. The press on the arrow button below
  // takes it away and puts the days in order.
  expect(field()).toHaveTextContent('2026-07-20 ~ 2026-07-03');
  await page.getByRole('button', { name: '下個月' }).click();
  expect(field()).toHaveTextContent('2026-07-03 ~ 2026-07-20');
  await userEvent.keyboard('{Escape}');
  expect(reported).toHaveBeenLastCalledWith(range(at(3), at(20)));
});

test.each(['day', 'time'])(
  'a start time stays the start without an end time; the %s is picked first',
  async (first) => {
    const reported = vi.fn();
    await render(<Field mode="range" sameDay reported={reported} />);
    await open();
    if (first === 'day') await day('7月10').click();
    await part('開始', '時').click();
    await userEvent.keyboard('1400');
    if (first === 'time') await day('7月10').click();
    await finish();
    // With no end time given, the end takes over the start time, in either order of picking.
    expect(reported.mock.calls).toEqual([[range(at(10, '14:00'), at(10, '14:00'))]]);
  },
);

test('a press on a day picks that day, although it also ends the typing of a range that is not in order', async () => {
  const reported = vi.fn();
  await render(<Field mode="range" start={range(at(10), at(12))} reported={reported} />);
  await open();
  await part('開始', '月').click();
  // Types August 5 as the start, after the end on July 12, and the calendar follows to August.
  await userEvent.keyboard('0805');
  // The press first takes the focus from the input, which sorts the draft to July 12 until August
  // 5. The visible month must not turn back to July then, or the pressed day would vanish before
  // the click. The range is complete, so the click begins a new one.
  await day('8月14').click();
  await finish();
  expect(reported.mock.calls).toEqual([[range(new Date('2026-08-14T00:00').toISOString(), null)]]);
});

test.each(['date', 'range'] as const)('a double click picks a day of a %s once', async (mode) => {
  await render(<Field mode={mode} />);
  await open();
  // Consists of two clicks. For a single date, the second would clear the day again if it counted.
  await day('7月12').dblClick();
  expect(field()).toHaveTextContent('2026-07-12');
  // A separate click does count, and clears the day.
  await day('7月12').click();
  await expect.element(field()).not.toHaveTextContent('2026-07-12');
});

test('an hour outside of the allowed times is corrected only after its input was left', async () => {
  const reported = vi.fn();
  const sameDay = { mode: 'range', sameDay: true, minTime: '09:00', maxTime: '18:00' } as const;
  await render(<Field {...sameDay} reported={reported} />);
  await open();
  await day('7月10').click();
  // No time was typed, so the new day takes the earliest and the latest allowed time.
  expect(field()).toHaveTextContent('2026-07-10 09:00 ~ 2026-07-10 18:00');
  await part('開始', '時').click();
  // The digit 1 alone would be before 09:00, yet it must not be corrected while the hour is being
  // typed.
  await userEvent.keyboard('14');
  expect(field()).toHaveTextContent('2026-07-10 14:00 ~');
  await part('結束', '時').click();
  await userEvent.keyboard('20');
  // Moves to the other row of the same block. Within one day, leaving the one input is enough to
  // bring 20:00 back to 18:00.
  await part('開始', '時').click();
  expect(field()).toHaveTextContent('2026-07-10 14:00 ~ 2026-07-10 18:00');
  // Escape closes while the 7 is still in the input, so closing has to apply the limits as well,
  // here raising it to 09:00.
  await userEvent.keyboard('7{Escape}');
  expect(reported.mock.calls).toEqual([[range(at(10, '09:00'), at(10, '18:00'))]]);
});

// Stored values that break the field's own rules. They must survive as long as nobody edits them.
test.each<[string, Partial<DatetimePickerProps>, DatetimeFieldValue]>([
  ['a range stored out of order', { mode: 'range' }, range(at(12), at(10))],
  ['a value with a time in a field without times', { mode: 'date' }, at(10, '14:05')],
  [
    'a time before the earliest allowed one',
    { mode: 'range', sameDay: true, minTime: '09:00' },
    range(at(9), at(9)),
  ],
  ['a text that is not a date', { mode: 'datetime' }, '昨天'],
])('%s is not changed by opening the picker', async (_, props, start) => {
  const reported = vi.fn();
  await render(<Field {...props} start={start} reported={reported} />);
  const words = field().textContent;
  await open();
  // Moves the focus through the inputs, since leaving them is what sorts and limits a changed
  // draft.
  await userEvent.keyboard('{Tab}{Tab}{Tab}{Tab}{Tab}{Tab}{Tab}{Tab}{Tab}{Tab}{Tab}{Tab}');
  await finish();
  expect(reported).not.toHaveBeenCalled();
  expect(field().textContent).toBe(words);
});

test('"今天" is the day on which the picker is opened, not the one on which the field was rendered', async () => {
  const reported = vi.fn();
  await render(<Field reported={reported} />);
  // Ten hours pass between rendering and opening, from the evening of the 24th to the morning of
  // the 25th.
  vi.setSystemTime(new Date('2026-07-25T09:00'));
  await open();
  await page.getByRole('button', { name: '今天' }).click();
  await finish();
  expect(reported.mock.calls).toEqual([[at(25)]]);
});

test('picking a day keeps the time, pressing the day again clears the value, and leaving the page saves it too', async () => {
  const reported = vi.fn();
  await render(<Field mode="datetime" start={at(10, '14:05')} reported={reported} />);
  await open();
  await day('7月12').click();
  // If the program opens the address by itself, the picker stays open.
  pageUnsavedWork.isLostBy({ to: '/board/1', byScreen: true });
  expect(reported).not.toHaveBeenCalled();
  // Without byScreen, this counts as the person leaving, so the open picker saves its draft and
  // closes.
  pageUnsavedWork.isLostBy({ to: '/board' });
  expect(reported).toHaveBeenLastCalledWith(at(12, '14:05'));
  await expect.poll(panel).toBeNull();
  await open();
  // The 12th is the stored day by now, so pressing it clears the value, and its time goes with it.
  await day('7月12').click();
  await finish();
  expect(reported).toHaveBeenLastCalledWith(null);
  expect(field()).toHaveTextContent('選擇日期和時間');
});

test('a time without a date is not saved, and is kept until a date is picked', async () => {
  const reported = vi.fn();
  await render(<Field mode="datetime" reported={reported} />);
  await open();
  await page.getByRole('spinbutton', { name: '時' }).click();
  await userEvent.keyboard('1405');
  await finish();
  // The time stays in the draft after closing, which is why the day picked below is saved with
  // 14:05.
  expect(reported).not.toHaveBeenCalled();
  await open();
  await day('7月12').click();
  await finish();
  expect(reported.mock.calls).toEqual([[at(12, '14:05')]]);
});

test('the × button clears without opening, and "清除" saves nothing if there is no value', async () => {
  const reported = vi.fn();
  await render(<Field start={at(10)} reported={reported} />);
  await page.getByRole('button', { name: '清除' }).click();
  expect(reported.mock.calls).toEqual([[null]]);
  expect(panel()).toBeNull();
  await open();
  // The picker is open and its value is already null, so the emptied draft is no change and the
  // count of calls stays at one.
  await page.getByRole('button', { name: '清除' }).click();
  await expect.poll(panel).toBeNull();
  expect(reported).toHaveBeenCalledOnce();
});

test('in a dialog, the first Escape discards half-typed text, the next closes the picker, and the last the dialog', async () => {
  const close = vi.fn();
  await render(
    <ModalShell title="新增資料" onClose={close}>
      <Field start={at(10)} />
    </ModalShell>,
  );
  await open();
  await expect.element(page.getByRole('spinbutton', { name: '年' })).toHaveFocus();
  await compose('ㄉ');
  // Goes to the unfinished composition, so the picker must still be open afterwards.
  await userEvent.keyboard('{Escape}');
  // Reads the state from the field, which speaks for the picker alone, whatever other dialog is
  // open.
  const picker = () => field().getAttribute('aria-expanded');
  expect(picker()).toBe('true');
  // Ends the composition, so the next Escape reaches the picker.
  await compose('');
  await userEvent.keyboard('{Escape}');
  await expect.poll(picker).toBe('false');
  expect(close).not.toHaveBeenCalled();
  // With the picker closed, nothing inside holds back the key, and the dialog gets it.
  await userEvent.keyboard('{Escape}');
  expect(close).toHaveBeenCalledOnce();
});

test('a range of whole days can be typed or picked, and is saved when the picker closes', async () => {
  const reported = vi.fn();
  function Days() {
    const [value, change] = useReportedValue<DatetimeRange | null>(range(at(10), at(12)), reported);
    return <DateRangePicker value={value} dateSeparator="/" wide onChange={change} />;
  }
  await render(<Days />);
  expect(field()).toHaveTextContent('2026/07/10 ~ 2026/07/12');
  await open();
  // The range from the 10th to the 12th is complete, so this press starts a new one. The next
  // press, on the 2nd, lies before it and becomes the start.
  await day('7月5').click();
  await day('7月2').click();
  expect(reported).not.toHaveBeenCalled();
  await finish();
  expect(reported).toHaveBeenLastCalledWith(range(at(2), at(5)));
  await open();
  await part('開始', '日').click();
  // Empties the day of the start. A range without a whole start date is saved as null, although
  // the end is still there.
  await userEvent.keyboard('{Backspace}');
  await finish();
  expect(reported).toHaveBeenLastCalledWith(null);
});
