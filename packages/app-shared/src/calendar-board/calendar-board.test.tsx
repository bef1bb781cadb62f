/*
 * Tests the board in a real browser, with mouse and touch input sent from outside the page. Most
 * tests open a small calendar page with real stores and a simulated site, so a drag runs through
 * the gesture, the save and the reread before its result is measured on the screen. Positions and
 * lengths are read from the boxes of bars and day cells, not from state. Callbacks write to two
 * shared lists, which `openBoard` empties. The last test renders the board alone, with a fixed
 * date and no events.
 */
import { calendarEndpoints } from '@velmora/core/calendar/calendar-requests';
import { TOUCH_HOLD_MS } from '@velmora/core/web/pointer/track-pointer';
import { rowEndpoints } from '@velmora/core/custom-data/row/row-endpoints';
import { useCalendarFeedKey, createCalendarStores } from '@velmora/hooks/calendar/calendar-stores';
import { startCalendar } from '@velmora/hooks/calendar/calendar-live';
import { useEventChanges, useRereads } from '@velmora/hooks/calendar/calendar-reads';
import { useEventMoveFailure } from '@velmora/hooks/calendar/event-moves';
import type { PickedRange } from '@velmora/hooks/calendar/new-event';
import { byCss } from '@velmora/test-kit/by-css';
import { openApp } from '@velmora/test-kit/apps/open-app';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { nextFrames } from '@velmora/test-kit/next-frames';
import { passTime, stopTime } from '@velmora/test-kit/pass-time';
import { useTestedViewPage } from '@velmora/test-kit/custom-data/use-tested-view-page';
import { useEffect, useState } from 'react';
import { expect, onTestFinished, test, vi } from 'vitest';
import { cdp, commands, page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { CalendarBoard } from './calendar-board';

/**
 * Shared by the tests of this file, so a test that reads these lists must begin with `openBoard`.
 */
const opened: string[] = [];
const picked: PickedRange[] = [];

function Calendar() {
  const parts = { ...useTestedViewPage(), zone: 'Asia/Taipei', weekStart: 'monday' as const };
  // The initializer runs once for each mount, so the stores survive later renders although `parts`
  // is a new object each time.
  const [stores] = useState(() => createCalendarStores(parts));
  useEffect(() => startCalendar(stores), [stores]);
  return (
    <main className="h-full overflow-y-auto bg-surface-3 px-4 pb-4">
      <p role="alert">{useEventMoveFailure(stores.eventMoves)}</p>
      <CalendarBoard
        feed={stores.reads.feed}
        withChanges={useEventChanges(stores.reads, stores.unsaved)}
        refetchKey={useCalendarFeedKey(stores)}
        rereads={useRereads(stores.reads)}
        onEventClick={(_, title) => opened.push(title)}
        editing={{
          rangePicking: true,
          onRangeSelected: (range) => picked.push(range),
          // The promise is not awaited. A refused move reaches the page through
          // `useEventMoveFailure`, which fills the alert above the board.
          onEventChanged: (change) => void stores.eventMoves.move(change),
        }}
        zone={stores.zone}
        weekStart={stores.weekStart}
        stickyHeader
      />
    </main>
  );
}

const cells = () => [...document.querySelectorAll<HTMLElement>('[data-date]')];
/**
 * An event may have several bars, one in each week that it touches. The helpers below measure the
 * first.
 */
const bars = (title: string) =>
  [...document.querySelectorAll<HTMLElement>('[data-test=board-bar]')].filter(
    (bar) => bar.querySelector('[data-test=board-bar-title]')?.textContent === title,
  );
const boxOf = (title: string) => bars(title)[0]!.getBoundingClientRect();
/** Returns how many days after today a bar begins. */
const startOf = (title: string) => {
  // If today is cell 16 and the bar hangs in cell 15, the result is -1. A missing bar gives -1
  // minus the index of today, here -17, so it cannot pass for a near day by accident unless today
  // is among the first cells.
  const days = cells();
  const today = days.findIndex((cell) => cell.ariaCurrent === 'date');
  return days.indexOf(bars(title)[0]?.closest<HTMLElement>('[data-date]') as HTMLElement) - today;
};
const columnWidth = () => cells()[0]!.getBoundingClientRect().width;
const pickedDays = () => cells().filter((cell) => cell.dataset.picked !== undefined).length;

/**
 * Sent as fractions of the window, so a point halfway across goes out as 0.5 however large the
 * frame is drawn.
 */
const moveTo = (x: number, y: number, steps = 1) =>
  commands.moveMouse(x / innerWidth, y / innerHeight, steps);
/**
 * Leaves the button down, so that a test can look at the board during the drag. Each call needs a
 * `release` after it.
 */
async function drag(from: { x: number; y: number }, by: { x: number; y: number }) {
  await moveTo(from.x, from.y);
  await commands.setMouseButton('down');
  await moveTo(from.x + by.x, from.y + by.y, 3);
}
const release = () => commands.setMouseButton('up');

async function openBoard() {
  // Setting the length empties the arrays in place. They are constants that the callbacks hold on
  // to.
  opened.length = picked.length = 0;
  const device = await openApp({
    app: Calendar,
    at: '/calendar',
    seed: ['calendar'],
    async prepare({ tables }) {
      // A copy under a new id gives the month a second whole-day event, which the first test looks
      // up by its label.
      const wholeDay = (await tables.customRows.all()).find(({ title }) => title === '盤點日');
      await tables.customRows.put({ ...wholeDay!, id: crypto.randomUUID(), title: '' });
    },
  });
  await expect.element(page.getByText('結帳')).toBeVisible();
  return device;
}

test('a press opens an event, a drag moves it, and a refused move puts it back and shows the reason', async () => {
  const { site } = await openBoard();
  await expect.element(page.getByRole('button', { name: '無標題' })).toBeVisible();
  await expectAccessible();
  // A function, because the bar has a new place after each move.
  const handle = () => ({ x: boxOf('讀詩之夜').left + 20, y: boxOf('讀詩之夜').top + 10 });

  // 3 pixels still count as a press and open the event, while the 6 pixels below begin a drag. The
  // threshold lies between them.
  await drag(handle(), { x: 3, y: 0 });
  await release();
  expect(opened).toEqual(['讀詩之夜']);

  await drag(handle(), { x: 6, y: 0 });
  await expect.element(page.getByTestId('board-dragged-bar')).toBeVisible();
  await release();
  await expect.element(page.getByTestId('board-dragged-bar')).not.toBeInTheDocument();

  await drag(handle(), { x: -columnWidth(), y: 0 });
  await release();
  // Checked right after the drop, and again once the events have been reread. The bar must not
  // jump back in between.
  expect(startOf('讀詩之夜')).toBe(-1);
  await expect.poll(() => site.askedFor(calendarEndpoints.events)).toHaveLength(2);
  expect(startOf('讀詩之夜')).toBe(-1);

  // Refuses just one save. The drag would bring the bar to -2, so a return to -1 proves that it
  // went back to its last saved day, not to its first one.
  await site.disturb({ path: rowEndpoints.saveValues.path, answer: { status: 403 }, times: 1 });
  await drag(handle(), { x: -columnWidth(), y: 0 });
  await release();
  await expect.element(page.getByRole('alert')).toHaveTextContent('你沒有權限修改這個行程。');
  await expect.poll(() => startOf('讀詩之夜')).toBe(-1);
  expect(opened).toEqual(['讀詩之夜']);
});

test('an end can be dragged, days can be picked for a new event, and a late response about another month is ignored', async () => {
  const { site } = await openBoard();
  const grip = bars('阿哲休假')[0]!.parentElement!.querySelector('[data-test=board-bar-grip]')!;
  // Must come before measuring, because the mouse can only reach points inside the window.
  grip.scrollIntoView({ block: 'center' });
  const { left, top } = grip.getBoundingClientRect();
  // Rounded, since a bar need not fill its columns to the pixel.
  const width = () => Math.round(boxOf('阿哲休假').width / columnWidth());
  expect(width()).toBe(3);
  // The pointer comes over the bar, and presses the half of the handle that lies on it.
  await moveTo(left - 20, top + 10);
  await drag({ x: left + 1, y: top + 10 }, { x: -2 * columnWidth(), y: 0 });
  // Read before the release: two columns to the left turn 3 days into 1, and the day under the new
  // end is marked.
  expect({ width: width(), pickedDays: pickedDays() }).toEqual({ width: 1, pickedDays: 1 });
  await release();
  await expect.poll(() => site.askedFor(rowEndpoints.saveValues)).toHaveLength(1);
  await expect.poll(() => site.askedFor(calendarEndpoints.events)).toHaveLength(2);
  expect(width()).toBe(1);

  // Scrolls first, then returns a point 5 pixels inside the corner of the cell.
  const day = (column: number) => {
    const cell = cells()[column]!;
    cell.scrollIntoView({ block: 'center' });
    const box = cell.getBoundingClientRect();
    return { x: box.left + 5, y: box.top + 5 };
  };
  // Runs backwards from cell 9 to cell 7, within one week, so the range has to be put in order.
  await drag(day(9), { x: -2 * columnWidth(), y: 0 });
  await release();
  expect(picked).toHaveLength(1);
  // Three cells are marked, but the times lie 2 days apart, so `end` stands for the last day
  // itself and not for the day after it.
  const days = (picked[0]!.end.getTime() - picked[0]!.start.getTime()) / 86_400_000;
  expect([days, pickedDays(), opened]).toEqual([2, 3, []]);
  await moveTo(day(20).x, day(20).y);

  const late = await site.hold(calendarEndpoints.events);
  await page.getByRole('button', { name: '下個月' }).click();
  expect(pickedDays()).toBe(0);
  // The request for the next month must be on its way before the test goes back, or there would be
  // no late response to ignore.
  await late.arrived();
  await expect.element(page.getByTestId('board-waiting')).toBeVisible();
  await page.getByRole('button', { name: '上個月' }).click();
  // The notice goes at once, although responses are still held, because the last successful read
  // was for this same month.
  await expect.element(page.getByTestId('board-waiting')).not.toBeInTheDocument();
  await expect.poll(() => site.askedFor(calendarEndpoints.events)).toHaveLength(3);
  await late.release();
  await expect.poll(() => site.askedFor(calendarEndpoints.events)).toHaveLength(4);
  // Gives the late response time to be drawn if it were wrongly accepted. Without the wait, the
  // check below could pass too early.
  await nextFrames();
  expect(bars('盤點日')).toHaveLength(1);
});

test('touch scrolls and taps, and moves an event after a long press', async () => {
  await openBoard();
  const bar = () => ({ x: boxOf('讀詩之夜').left + 20, y: boxOf('讀詩之夜').top + 10 });
  const copy = page.getByTestId('board-dragged-bar');
  const { x, y } = bar();

  // The clock stands still from here, so a touch becomes a long press only when `passTime` moves
  // it on.
  stopTime();
  await touch('touchStart', x, y);
  await touch('touchEnd');
  await expect.poll(() => opened).toEqual(['讀詩之夜']);

  const held = bar();
  await touch('touchStart', held.x, held.y);
  await passTime(TOUCH_HOLD_MS);
  await expect.element(copy).toBeVisible();
  expect(pickedDays()).toBe(0);
  await touch('touchMove', held.x - columnWidth(), held.y - 60);
  await expect.poll(pickedDays).toBe(1);
  await touch('touchEnd');
  await expect.poll(() => startOf('讀詩之夜')).toBe(-1);
  // The finger also moved up by 60 pixels, which would have scrolled the page if the drag had not
  // prevented it.
  expect((await page.getByTestId('calendar-board').findElement()).parentElement!.scrollTop).toBe(0);

  // This comes last: while the board is still gliding, the browser would also scroll with the next touch.
  const moved = bar();
  await touch('touchStart', moved.x, moved.y);
  // Moving before the hold time has passed makes this a scroll, so no copy may appear later and
  // the event must not open.
  await touch('touchMove', moved.x, moved.y + 40);
  await passTime(TOUCH_HOLD_MS);
  await touch('touchMove', moved.x, moved.y + 80);
  await expect.element(copy).not.toBeInTheDocument();
  await touch('touchEnd');
  expect(opened).toEqual(['讀詩之夜']);
});

/**
 * The protocol expects points of the outer page, while the test runs in a frame that may be
 * scaled. With a frame at 100 that shows 1000 pixels in 500, x = 400 becomes 100 + 400 * 0.5 =
 * 300. The end of a touch carries no points.
 */
async function touch(type: 'touchStart' | 'touchMove' | 'touchEnd', x = 0, y = 0) {
  const frame = window.frameElement!.getBoundingClientRect();
  const scale = frame.width / innerWidth;
  const point = { x: frame.left + x * scale, y: frame.top + y * scale };
  await cdp().send('Input.dispatchTouchEvent', { type, touchPoints: type === 'touchEnd' ? [] : [point] });
}

// With weeks that begin on Sunday, these days fall in the third, fourth and fifth week of the
// month, so today lies further down each time.
test.each(['2026-10-13', '2026-10-21', '2026-10-29'])(
  'opened on %s in a small window, the month begins with a whole week',
  async (date) => {
    // Only `Date` is replaced. Timers keep running, which the polling below needs.
    vi.useFakeTimers({ toFake: ['Date'], now: new Date(`${date}T12:00:00Z`) });
    onTestFinished(() => void vi.useRealTimers());
    await page.viewport(1100, 420);
    await render(
      <main className="h-100 overflow-y-auto px-4">
        <CalendarBoard feed={async () => []} zone="UTC" stickyHeader />
      </main>,
    );
    const [weekdays, ...weeks] = document.querySelectorAll('[role=row]');
    // The tolerance of 2 pixels covers fractions and the one pixel by which the weekday row
    // overlaps the first week.
    const beginsWithAWeek = () => {
      const edge = weekdays!.getBoundingClientRect().bottom;
      return weeks.some((week) => Math.abs(week.getBoundingClientRect().top - edge) < 2);
    };
    await expect.poll(beginsWithAWeek).toBe(true);
    await expect.element(byCss('[aria-current=date]')).toBeInViewport();
  },
);
