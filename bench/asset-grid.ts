/*
 * Opens the program twice, with 30 assets and with 600, scrolls until the last batch of cards
 * appears, and then toggles one checkbox with the keyboard. `openGrid` does all the preparation
 * and hands back functions that share its page and its processor clock. The redraw count comes
 * from the large grid alone, while the times come from both, with the small grid as the yardstick.
 */
import { landscapePng } from '../practice-site/src/features/asset/sample-files';
import { startPracticeSite } from '../practice-site/src/practice-site';
import { mediansOf, type Figure } from './kit/figure';
import { openProgram } from './kit/open-program';
import { processorTimeOf } from './kit/processor-time';
import { watchForRedraws } from './kit/redraws';

const CARDS = '[data-test=asset-card]';
/**
 * An even number, so a measurement leaves the checkbox as it found it and each round starts from
 * the same state.
 */
const TICKS = 20;

/** Compares ticking an asset in the 管理 mode of the 資源 tab with many assets in the grid to the same with few. */
export default async function benchAssetGrid(): Promise<Figure[]> {
  const [few, many] = [await openGrid(30), await openGrid(600)];
  try {
    const redrawn = await many.redrawnByATick();
    const us = await mediansOf({ few: few.tick, many: many.tick }, 9);
    const against: Figure = { name: 'a tick, 30 assets', value: us.few, unit: 'µs' };
    return [
      { name: 'cards drawn again by a tick, 600 assets', value: redrawn, unit: 'nodes', most: 1 },
      against,
      { name: 'a tick, 600 assets', value: us.many, unit: 'µs', against, most: 1.8 },
    ];
  } finally {
    await Promise.all([few.close(), many.close()]);
  }
}

async function openGrid(count: number) {
  const site = await startPracticeSite({ seeds: [] });
  const content = landscapePng([176, 208, 232], [40, 84, 92]);
  for (let at = 0; at < count; at += 1) {
    site.services.assets.make({ ownerId: 'lin', name: `${at}.png`, prompt: `第 ${at} 張`, content });
  }
  const { page, close } = await openProgram({ site });
  await page.getByRole('link', { name: '媒體編輯', exact: true }).click();
  await page.getByRole('button', { name: /^資源 \d/ }).click();
  const cards = page.locator(CARDS);
  await cards.first().waitFor({ timeout: 120_000 });
  // Expects a further batch after every 30 cards. With 600, the first turn scrolls to card 29,
  // counted from 0, and waits for card 30; the last turn waits for card 570. With 30 the loop is
  // skipped.
  for (let shown = 30; shown < count; shown += 30) {
    await cards.nth(shown - 1).scrollIntoViewIfNeeded();
    await cards.nth(shown).waitFor({ state: 'attached' });
  }
  await page.getByRole('tab', { name: '管理' }).click();

  // The first tick opens the toolbar, so it is not measured. The measured ones use a key, so that no pointer moves.
  const boxes = page.getByRole('checkbox');
  await boxes.first().click();
  await boxes.nth(1).focus();
  const processorTime = await processorTimeOf(page);
  const press = async () => {
    await page.keyboard.press('Space');
    // The timeout runs after the frame callback, so that the work of drawing the frame falls
    // inside the measurement.
    await page.evaluate(() => new Promise((drawn) => requestAnimationFrame(() => setTimeout(drawn))));
  };

  return {
    async redrawnByATick() {
      const countRedrawn = await watchForRedraws(page, CARDS, count);
      await press();
      return countRedrawn();
    },
    async tick() {
      const before = await processorTime();
      for (let turn = 0; turn < TICKS; turn += 1) await press();
      return ((await processorTime()) - before) / TICKS;
    },
    async close() {
      await close();
      await site.close();
    },
  };
}
