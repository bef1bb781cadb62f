/*
 * Tests the one-day and the range calendar in a real browser, with small wrappers that hold the
 * value and the month as an owner would. The checks read the focus, the heading and the data
 * attributes on the days, so they see what is rendered and not the state behind it.
 */
import { CalendarDate } from '@internationalized/date';
import type { DayRange } from '@velmora/core/datetime/calendar-grid';
import { limitHeldKeys } from '@velmora/core/web/keyboard/limit-held-keys';
import { useState } from 'react';
import { afterEach, expect, onTestFinished, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { Calendar } from './calendar';
import { RangeCalendar } from './range-calendar';

const TODAY = new CalendarDate(2026, 7, 25);
const july = (day: number) => new CalendarDate(2026, 7, day);
const day = (date: string) => page.getByRole('button', { name: new RegExp(`^${date}`) });
/**
 * Gives the dates in document order, read at once and without waiting.
 */
const marked = (mark: string) =>
  [...document.querySelectorAll<HTMLElement>(`[data-${mark}]`)].map((element) => element.dataset.value);
const heading = () => document.querySelector('[aria-expanded]')?.textContent;

// The pointer would otherwise rest where the last test left it, and a day rendered under it could
// count as hovered.
afterEach(() => userEvent.unhover(document.body));

/**
 * Its onToday also sets the value, so the today button both turns the calendar to July 2026 and
 * picks the 25th.
 */
function OneDay({ start = null }: { start?: CalendarDate | null }) {
  const [value, setValue] = useState(start);
  const [month, setMonth] = useState(start ?? TODAY);
  return (
    <Calendar
      value={value}
      month={month}
      today={TODAY}
      onChange={setValue}
      onMonthChange={setMonth}
      onToday={() => setValue(TODAY)}
    />
  );
}

function Range({ start }: { start: DayRange }) {
  const [range, setRange] = useState(start);
  const [month, setMonth] = useState(TODAY);
  return (
    <RangeCalendar {...range} month={month} today={TODAY} onChange={setRange} onMonthChange={setMonth} />
  );
}

test('Tab reaches the selected day, the arrow keys move to other days and months, and Enter and Space pick a day or clear it', async () => {
  await render(<OneDay start={july(31)} />);
  // Four Tabs pass the heading, today, back and forward buttons; the fifth enters the grid.
  await userEvent.keyboard('{Tab}{Tab}{Tab}{Tab}{Tab}');
  await expect.element(day('2026年7月31日')).toHaveFocus();
  // The day after July 31 lies in the next month, so the calendar has to turn the page and carry
  // the focus along.
  await userEvent.keyboard('{ArrowRight}');
  await expect.element(day('2026年8月1日')).toHaveFocus();
  expect(heading()).toBe('2026年8月');
  // One row up is seven days: from August 1 back to July 25.
  await userEvent.keyboard('{ArrowUp}{Enter}');
  await expect.element(day('2026年7月25日')).toHaveFocus();
  expect(marked('selected')).toEqual(['2026-07-25']);
  await userEvent.keyboard(' ');
  expect(marked('selected')).toEqual([]);
  // Held down, the key still picks the day only once.
  onTestFinished(limitHeldKeys());
  // Four key-downs before the release. If each counted, the day would be picked, cleared, picked
  // and cleared again, and nothing would be selected.
  await userEvent.keyboard('{Enter>4}{/Enter}');
  expect(marked('selected')).toEqual(['2026-07-25']);
});

test('the heading opens the list of months, where the arrow buttons change the year', async () => {
  await render(<OneDay />);
  await page.getByRole('button', { name: '2026年7月', exact: true }).click();
  await page.getByRole('button', { name: '下一年' }).click();
  expect(heading()).toBe('2027年');
  await page.getByRole('button', { name: '2月', exact: true }).click();
  expect(heading()).toBe('2027年2月');
  // Picking a month brought back the days, so the arrow now steps by one month, from February to
  // January.
  await page.getByRole('button', { name: '上個月' }).click();
  expect(heading()).toBe('2027年1月');
  await page.getByRole('button', { name: '今天' }).click();
  expect(heading()).toBe('2026年7月');
  expect(marked('selected')).toEqual(['2026-07-25']);
});

test('after the first day of a range was picked, the range up to the day under the pointer is shown', async () => {
  await render(<Range start={{ start: july(5), end: null }} />);
  // The 3rd lies before the picked 5th, so the preview has to run backwards from the start.
  await day('2026年7月3日').hover();
  expect(marked('highlighted')).toEqual(['2026-07-03', '2026-07-04', '2026-07-05']);
  await page.getByRole('button', { name: '今天' }).hover();
  expect(marked('highlighted')).toEqual([]);
  // The second press ends the range, and the earlier day becomes its start.
  await day('2026年7月3日').click();
  expect(marked('selected')).toEqual(['2026-07-03', '2026-07-04', '2026-07-05']);
  await expect.element(day('2026年7月4日')).toHaveAttribute('aria-pressed', 'true');
});
