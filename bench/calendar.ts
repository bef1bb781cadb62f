import type { Page } from 'playwright-core';
import type { CalendarPage } from './kit/calendar/calendar-page';
import { mediansOf, type Figure } from './kit/figure';
import { processorTimeOf } from './kit/processor-time';
import { withBuiltPage } from './kit/with-built-page';

declare const calendarPage: CalendarPage;

const FRAMES = 60;

/**
 * Compares a drag on the month of the 行事曆 with many events to one with few. The mouse events are real ones, not made by a
 * script.
 */
export default function benchCalendar(): Promise<Figure[]> {
  return withBuiltPage('calendar', async (openPage) => {
    const few = await openMonth(await openPage(), 30);
    const many = await openMonth(await openPage(), 1000);
    const figures: Figure[] = [];
    for (const [name, part] of [
      ['a frame of dragging an event', 'board-bar'],
      ['a frame of dragging the end of an event', 'board-bar-grip'],
    ] as const) {
      const us = await mediansOf({ few: () => few(part), many: () => many(part) });
      const against: Figure = { name: `${name}, 30 events`, value: us.few, unit: 'µs' };
      figures.push(against, {
        name: `${name}, 1,000 events`,
        value: us.many,
        unit: 'µs',
        against,
        most: 1.5,
      });
    }
    return figures;
  });
}

async function openMonth(page: Page, events: number) {
  const processorTime = await processorTimeOf(page);
  await page.evaluate((count) => calendarPage.open(count), events);
  await page.waitForSelector('[data-test=board-bar]');

  /**
   * Returns the processor time that a frame of a drag costs. It drags to and fro over the days of a week, and cancels
   * the drag at the end, so that nothing changes.
   */
  return async (part: string) => {
    const bar = page.locator(`[data-test=${part}]`).first();
    // The month opens on the week of today. A drag near the edge of the window would also scroll.
    await bar.evaluate((element) => element.scrollIntoView({ block: 'center' }));
    const { x, y, width, height } = (await bar.boundingBox())!;
    const from = { x: x + width / 2, y: y + height / 2 };
    await page.mouse.move(from.x, from.y);
    await page.mouse.down();
    await page.mouse.move(from.x + 10, from.y);
    await page.evaluate(() => calendarPage.frame());

    const before = await processorTime();
    for (let at = 1; at <= FRAMES; at++) {
      await page.mouse.move(from.x + 10 + 20 * Math.min(at, FRAMES - at), from.y);
      await page.evaluate(() => calendarPage.frame());
    }
    const busy = (await processorTime()) - before;
    await page.keyboard.press('Escape');
    await page.mouse.up();
    return busy / FRAMES;
  };
}
