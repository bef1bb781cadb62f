/*
 * Types into the date and time fields in a browser, and compares the text of their parts and the
 * values they report. In the date tests, `DateField` is the owner: it stores what the field
 * reports and passes it back, as a form would. Keys go to the part that has the focus, so the
 * tests first click to place it, and the order of the keys matters.
 */
import { compose, endComposing } from '@velmora/test-kit/input-method';
import { CalendarDate, Time } from '@internationalized/date';
import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { DateSegmentField } from './date-segment-field';
import { TimeSegmentField } from './time-segment-field';

const part = (name: string) => page.getByRole('spinbutton', { name });
const parts = () => [...document.querySelectorAll('[role=spinbutton]')].map((element) => element.textContent);

function DateField({
  start = null,
  reported,
}: {
  start?: CalendarDate | null;
  reported?: (date: string | undefined) => void;
}) {
  const [date, setDate] = useState(start);
  return (
    <>
      <DateSegmentField
        value={date}
        placeholder={new CalendarDate(2026, 7, 25)}
        onChange={(next) => {
          reported?.(next?.toString());
          setDate(next);
        }}
        onClear={() => setDate(null)}
      />
      <button onClick={() => setDate(new CalendarDate(2027, 1, 2))}>從外面改</button>
    </>
  );
}

test('a date can be typed without a pause, and erasing a part of it clears its value', async () => {
  const reported = vi.fn();
  await render(<DateField reported={reported} />);
  expect(parts()).toEqual(['年', '月', '日']);
  await part('年').click();
  // No month starts with 2 and has a second digit, so the first 2 after the year moves on to the
  // day. There the next 2 already completes 2028-02-02, which is reported before the 9 makes it
  // the 29th.
  await userEvent.keyboard('2028229');
  expect(parts()).toEqual(['2028', '2', '29']);
  expect(reported.mock.calls.flat()).toEqual(['2028-02-02', '2028-02-29']);

  await userEvent.keyboard('{ArrowLeft}{Backspace}');
  expect(parts()).toEqual(['2028', '月', '29']);
  expect(reported).toHaveBeenLastCalledWith(undefined);
  // The month ignores the a, Enter, Delete and the space, which moves on only from the last part.
  // The arrow then fills the empty month with the placeholder's 7, not with 8.
  await userEvent.keyboard('a{Enter}{Delete} {ArrowUp}');
  expect(parts()).toEqual(['2028', '7', '29']);
  expect(reported).toHaveBeenLastCalledWith('2028-07-29');
  await page.getByText('從外面改').click();
  expect(parts()).toEqual(['2027', '1', '2']);

  // The parts can be separated as in the field, or with the characters of a numeric keypad.
  await part('年').click();
  // After 2028 the focus is already in the month, so the first slash does nothing. The 1 could
  // still become 10 to 12, so the second slash is what moves on.
  await userEvent.keyboard('2028/1/15');
  expect(parts()).toEqual(['2028', '1', '15']);
  await part('年').click();
  await userEvent.keyboard('26-3-8');
  expect(parts()).toEqual(['2026', '3', '8']);
  expect(reported).toHaveBeenLastCalledWith('2026-03-08');
  await part('年').click();
  await userEvent.keyboard('85{Tab}');
  expect(reported).toHaveBeenLastCalledWith('1985-03-08');
  await part('年').click();
  await userEvent.keyboard('115/');
  expect(reported).toHaveBeenLastCalledWith('2026-03-08');
});

// When the year is left, 618 is kept, but 3 and 202 give way to the 2026 from before the typing.
// After 27, the arrow steps from the completed 2027.
test.each([
  ['27', '2027-03-08'],
  ['116', '2027-03-08'],
  ['2', '2026-03-08'],
  ['202', '2026-03-08'],
  ['27{ArrowUp}', '2028-03-08'],
  ['{Backspace}', '2026-03-08'],
  ['618{Tab}', '0618-03-08'],
  ['3{Tab}', '2026-03-08'],
  ['202/5', '2026-05-08'],
])('after the keys %s in the year of 2026-03-08, the date is %s', async (keys, date) => {
  const reported = vi.fn();
  await render(<DateField start={new CalendarDate(2026, 3, 8)} reported={reported} />);
  await part('年').click();
  await userEvent.keyboard(keys);
  expect(reported.mock.calls.flat().at(-1) ?? '2026-03-08').toBe(date);
});

test('a 0 without a second digit is replaced by the previous number when the field is left', async () => {
  await render(<DateField start={new CalendarDate(2026, 7, 4)} />);
  await part('月').click();
  await userEvent.keyboard('0');
  expect(parts()).toEqual(['2026', '月', '4']);
  // The day is in the same field, so the month stays empty here. The 7 returns only when the focus
  // leaves the whole field.
  await userEvent.keyboard('{ArrowRight}');
  expect(parts()).toEqual(['2026', '月', '4']);
  await userEvent.keyboard('{Tab}{Tab}');
  expect(parts()).toEqual(['2026', '7', '4']);
});

test('neither an input method nor pasting can add text to a part', async () => {
  await render(<DateField start={new CalendarDate(2026, 7, 4)} />);
  await part('月').click();
  await compose('ㄉ');
  await compose('的');
  await endComposing('的');
  await expect.poll(parts).toEqual(['2026', '7', '4']);
  // `refuseInput` hands on text as one key, and `press` takes only a single digit, so 12 changes
  // nothing.
  await endComposing('12');
  expect(parts()).toEqual(['2026', '7', '4']);
  await userEvent.keyboard('8');
  expect(parts()).toEqual(['2026', '8', '4']);
});

test('a date can be typed on a phone, whose keyboard tells only the text and no keys', async () => {
  await render(<DateField start={new CalendarDate(2026, 7, 4)} />);
  await part('月').click();
  for (const digit of '1215') await endComposing(digit);
  expect(parts()).toEqual(['2026', '12', '15']);
  // `refuseInput` turns this into a Backspace for the focused day, which goes from 15 to 1.
  const erase = new InputEvent('beforeinput', { inputType: 'deleteContentBackward', bubbles: true });
  document.activeElement!.dispatchEvent(erase);
  await expect.poll(parts).toEqual(['2026', '12', '1']);
});

test('a press beside the parts focuses the first one, but does not move the focus if a part already has it', async () => {
  await render(<DateField />);
  const pressBeside = () => page.getByRole('group').click({ position: { x: 150, y: 10 } });
  await pressBeside();
  await expect.element(part('年')).toHaveFocus();
  // The 7 completes the month, so the focus is in the day and must not return to the year.
  await userEvent.keyboard('20267');
  await pressBeside();
  await expect.element(part('日')).toHaveFocus();
});

test('the × button clears the field and keeps the focus in it', async () => {
  await render(<DateField start={new CalendarDate(2026, 7, 4)} />);
  await page.getByRole('button', { name: '清除日期' }).click();
  expect(parts()).toEqual(['年', '月', '日']);
  await expect.element(part('年')).toHaveFocus();
  expect(page.getByRole('button', { name: '清除日期' }).query()).toBeNull();
});

test('a time has two digits, and screen readers read its hour with the part of the day', async () => {
  const reported = vi.fn();
  await render(<TimeSegmentField value={null} placeholder={new Time(0)} onChange={reported} />);
  expect(parts()).toEqual(['––', '––']);
  await part('時').click();
  await userEvent.keyboard('14');
  await expect.element(part('時')).toHaveAttribute('aria-valuetext', '下午 2');
  await expect.element(part('分')).toHaveAttribute('aria-valuetext', '未填');
  // The 5 is reported as 14:05 at once. The value passed in stays null, so the field then empties
  // both parts, and the next time is typed from the start.
  await userEvent.keyboard('5');
  expect(reported).toHaveBeenLastCalledWith(new Time(14, 5));
  await part('時').click();
  await userEvent.keyboard('1:3');
  expect(reported).toHaveBeenLastCalledWith(new Time(1, 3));
});
