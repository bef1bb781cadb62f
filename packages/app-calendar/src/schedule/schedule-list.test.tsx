/*
 * Runs the schedule list in a real browser against a small fake feed. The events are placed
 * relative to the current time, because the list starts with today. One test follows the reads in
 * both directions and a reread, the other a failed read and its retry.
 */
import type { CalendarEvent } from '@velmora/core/calendar/calendar-event';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { page } from 'vitest/browser';
import { ScheduleList } from './schedule-list';

/**
 * The match is exact, so a button whose name merely contains the text is not found.
 */
const button = (name: string) => page.getByRole('button', { name, exact: true });
const lines = () =>
  page
    .getByTestId('schedule-event')
    .elements()
    .map((line) => line.textContent);

/** `days` is the number of days from today. */
function eventIn(title: string, days: number, lasts = 0): CalendarEvent {
  // A day is 86,400,000 ms. With `days` 1 and `lasts` 2, the event starts tomorrow at this time
  // and ends two days later, so it touches three days.
  const start = Date.now() + days * 86_400_000;
  return {
    id: title,
    title,
    start: new Date(start).toISOString(),
    end: new Date(start + lasts * 86_400_000).toISOString(),
    color: 'blue',
    extendedProps: {
      rowId: `row ${title}`,
      fieldId: 1,
      viewId: '7',
      isRange: true,
      editable: true,
      canDeleteForever: true,
    },
  };
}

/**
 * Returns the events that overlap the asked days. Comparing strings works because both sides come
 * from `toISOString`, whose UTC texts sort by time. `eventIn` sets an end on each event.
 */
const siteWith = (events: CalendarEvent[]) => (start: string, end: string) =>
  Promise.resolve(events.filter((event) => event.start < end && event.end! >= start));

test('a list with few events reads later ones, and says only after a year that there are none', async () => {
  const picked: unknown[] = [];
  const feed = siteWith([eventIn('旅行', 1, 2), eventIn('簽書會', 130), eventIn('週年慶', -100)]);
  const list = (rereads: number, events = feed) => (
    <ScheduleList feed={events} zone="Asia/Taipei" rereads={rereads} onPick={(...row) => picked.push(row)} />
  );
  const { rerender } = await render(list(0));
  await expect.element(button('看更晚的日子')).toBeVisible();
  // The trip has a line on each of its three days and the signing has one, which makes four. The
  // second and third lines of the trip are marked as continued.
  expect(lines()).toHaveLength(4);
  expect(lines().map((line) => line!.includes('接續'))).toEqual([false, true, true, false]);
  await expectAccessible();

  // One click is enough for an event 100 days back: the steps reach 42, 84 and 126 days, and
  // reading goes on until one of them contains an event.
  await button('看更早的日子').click();
  await expect.poll(lines).toHaveLength(5);
  await page.getByText('週年慶').click();
  expect(picked).toEqual([['row 週年慶', '週年慶', '7']]);

  // The new `rereads` triggers a reload. That keeps the earlier finding that a year has no events,
  // so the message for an empty list can appear at once.
  await rerender(list(1, siteWith([])));
  await expect.element(page.getByText('這個行事曆上還沒有任何行程。')).toBeVisible();
});

test('a failed read is not shown as an empty list, and can be repeated', async () => {
  // The feed reads this flag on each call, so the retry below succeeds without a new render.
  let isDown = true;
  const site = siteWith([eventIn('今天的事', 0)]);
  const feed = async (start: string, end: string) => {
    if (isDown) throw new Error('行事曆讀取失敗。');
    return site(start, end);
  };
  await render(<ScheduleList feed={feed} zone="Asia/Taipei" onPick={() => {}} />);
  await expect.element(page.getByRole('alert')).toHaveTextContent('行事曆讀取失敗。');
  await expect.element(page.getByTestId('calendar-empty')).not.toBeInTheDocument();
  isDown = false;
  await button('再試一次').click();
  await expect.element(page.getByText('今天的事')).toBeVisible();
  await expect.element(page.getByRole('alert')).not.toBeInTheDocument();
});
