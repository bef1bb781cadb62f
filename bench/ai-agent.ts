/*
 * Loads the built program against a practice site that holds one conversation of 1,000 messages,
 * then feeds it a scripted reply in small pieces. Script sizes are worked out first, before the
 * long conversation is opened. During the reply the site sends one event at a time, with a frame
 * in between, and processor time is summed per thousand events. Setting the last sum against the
 * first shows whether the cost grows with the reply.
 */
import { statSync } from 'node:fs';
import { join } from 'node:path';
import { setTimeout as pause } from 'node:timers/promises';
import { aiSiteRows } from '@velmora/test-kit/ai-agent/ai-rows';
import type { Page } from 'playwright-core';
import { type PracticeSite, startPracticeSite } from '../practice-site/src/practice-site';
import type { Figure } from './kit/figure';
import { BUILT_PAGES, openProgram, SEND_BOX } from './kit/open-program';
import { processorTimeOf } from './kit/processor-time';
import { watchForRedraws } from './kit/redraws';
import { entryScript, kilobytesOf, scriptOf } from './kit/script-size';

const HISTORY = 1000;
const EVENTS = 4000;
const CHARACTERS_PER_EVENT = 5;

const SECTION = `## 植栽的安排

中庭的北側整天都在陰影裡，適合種**山蘇**和腎蕨；南側日照充足，可以種七里香當作綠籬，再留一條走道給推車。

- 桂花靠近座椅，秋天聞得到香味
- 排水溝旁不種會落葉的樹

| 植物 | 數量 | 單價 |
| --- | --- | --- |
| 桂花 | 4 | 850 |

\`\`\`js
const total = count * price;
\`\`\`

`;

/** Measures what the first screen loads, and whether a long reply becomes slower to draw as it grows. */
export default async function benchAiAgent(): Promise<Figure[]> {
  const says = Array.from({ length: HISTORY }, (_, at) => `第 ${at + 1} 則：桂花和**山蘇**各要幾株？`);
  const site = await startPracticeSite({ data: aiSiteRows({ title: '很長的對話', says }) });
  const { page, close } = await openProgram({ site, until: SEND_BOX });
  try {
    const needed = kilobytesOf([entryScript(), scriptOf('stage-workspace'), scriptOf('stage-first-app')]);
    const fetched = await kilobytesUntilStarted(page);
    await page.getByRole('button', { name: /^很長的對話/ }).click();
    await page.locator('[data-message-id]', { hasText: `第 ${HISTORY} 則` }).waitFor({ timeout: 120_000 });
    const { thousands, redrawn } = await streamALongReply(site, page);

    const first: Figure = { name: "a reply's first thousand events", value: thousands[0]!, unit: 'ms' };
    return [
      { name: 'the script that the send box waits for', value: needed, unit: 'kB', most: 875 },
      { name: 'all script fetched until the send box is shown', value: fetched, unit: 'kB' },
      first,
      {
        name: "a reply's last thousand events",
        value: thousands.at(-1)!,
        unit: 'ms',
        against: first,
        most: 2,
      },
      { name: 'earlier messages drawn again during a reply', value: redrawn, unit: 'messages', most: 0 },
    ];
  } finally {
    await close();
    await site.close();
  }
}

/** Includes what loads at the same time, such as the database's client, but no scripts of workers. */
async function kilobytesUntilStarted(page: Page): Promise<number> {
  const paths = await page.evaluate(() => {
    // Takes the page's `started` entry as the cut-off: a script whose response ended later is left
    // out. Without that entry this line throws.
    const started = performance.getEntriesByName('started')[0]!.startTime;
    return (performance.getEntriesByType('resource') as PerformanceResourceTiming[])
      .filter(({ name, responseEnd }) => name.endsWith('.js') && responseEnd <= started)
      .map(({ name }) => new URL(name).pathname);
  });
  // A path fetched twice counts once. Sizes are those of the built files on disk, not of the
  // transfer, with 1 kB as 1,000 bytes.
  return [...new Set(paths)].reduce((sum, path) => sum + statSync(join(BUILT_PAGES, path)).size, 0) / 1000;
}

async function streamALongReply(site: PracticeSite, page: Page) {
  const reply = SECTION.repeat(Math.ceil((EVENTS * CHARACTERS_PER_EVENT) / SECTION.length));
  // Event 0 says characters 0 to 4, event 1 says 5 to 9, and so on up to 20,000 characters. Each
  // text stands behind a hold with the same number, so releasing `7` lets out event 7 and stops at
  // hold `8`.
  const steps = Array.from({ length: EVENTS }, (_, at) => [
    { hold: String(at) },
    { say: reply.slice(at * CHARACTERS_PER_EVENT, (at + 1) * CHARACTERS_PER_EVENT) },
  ]);
  // The `end` hold is not released here, so the script stops there and the turn's ending stays out
  // of the measurement.
  const script = site.services.agent.script([...steps.flat(), { hold: 'end' }]);
  await page.locator(SEND_BOX.selector).fill('請寫一份很長的提案');
  await page.keyboard.press('Enter');
  await script.reached('0');
  // Waits until the prompt's row has synced and 重新產生 has moved to the new turn.
  await pause(2000);

  const promptAndReply = 2;
  const earlier = (await page.locator('[data-message-id]').count()) - promptAndReply;
  const countRedrawn = await watchForRedraws(page, '[data-message-id]', earlier);
  const processorTime = await processorTimeOf(page);
  const thousands: number[] = [];
  for (let start = 0; start < EVENTS; start += 1000) {
    const before = await processorTime();
    for (let at = start; at < start + 1000; at++) {
      script.release(String(at));
      // Waits for a frame after each event. At a fixed pace, a slow page would draw several events at once.
      await page.evaluate(() => new Promise((drawn) => requestAnimationFrame(() => setTimeout(drawn))));
    }
    // The clock counts in microseconds, so this gives the milliseconds of processor time for the
    // whole thousand, not for one event.
    thousands.push(((await processorTime()) - before) / 1000);
  }

  const headings = await page.locator('[data-message-id]').last().getByRole('heading').count();
  // The last section may be cut off, because the repeated text is rounded up to whole sections
  // while the events stop at 20,000 characters. One missing heading is therefore accepted.
  if (headings < reply.length / SECTION.length - 1) throw new Error('The reply was not drawn whole.');
  return { thousands, redrawn: await countRedrawn() };
}
