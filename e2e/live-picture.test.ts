import type { Locator, Page } from 'playwright-core';
import { afterAll, beforeAll, expect, test } from 'vitest';
import { startPracticeSite, type PracticeSite } from '../practice-site/src/practice-site';
import { runProgram, type RunningProgram } from './program/running-program';

let site: PracticeSite;
let program: RunningProgram;
let viewer: Page;

beforeAll(async () => {
  site = await startPracticeSite();
  program = await runProgram({ siteAddress: site.address, system: 'windows' });
  const elsewhere = await program.firstPage.context().browser()!.newContext();
  viewer = await elsewhere.newPage();
  await viewer.goto(await program.hand.showLivePicture(0));
});
afterAll(async () => {
  await program.remove();
  await site.close();
});

/** Presses in the picture where the page has the element, until that has done something. */
async function press(element: Locator, isDone: () => Promise<boolean>): Promise<void> {
  const pressed = async () => {
    if (await isDone()) return true;
    const page = await element.page().evaluate(() => ({ width: innerWidth, height: innerHeight }));
    const [box, picture] = [await element.boundingBox(), await viewer.locator('img').boundingBox()];
    if (!box || !picture) return false;
    await viewer.mouse.click(
      picture.x + ((box.x + box.width / 2) / page.width) * picture.width,
      picture.y + ((box.y + box.height / 2) / page.height) * picture.height,
    );
    return isDone();
  };
  await expect.poll(pressed, { interval: 1500 }).toBe(true);
}

test('whoever has no screen signs in, out and in again through the picture', async () => {
  const { firstPage, hand } = program;
  const outside = () =>
    firstPage
      .context()
      .pages()
      .find((page) => page.url().includes('/oauth/authorize?'));

  for (const isFirst of [true, false]) {
    await press(firstPage.getByTestId('login-button'), async () => outside() !== undefined);
    const signInPage = outside()!;
    await press(signInPage.getByTestId('person-lin'), async () => outside() === undefined);
    await firstPage.getByTestId('workspace-route-content').waitFor();
    await expect.poll(() => viewer.locator('nav [aria-pressed=true]').textContent()).toBe('Velmora');
    if (!isFirst) continue;

    await press(
      firstPage.getByRole('button', { name: '檔案' }),
      async () => hand.menus.shown() !== undefined,
    );
    hand.menus.choose('登出');
    await firstPage.getByTestId('login-button').waitFor();
  }
});
