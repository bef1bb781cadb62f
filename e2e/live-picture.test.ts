import type { Locator, Page } from 'playwright-core';
import { expect, test } from 'vitest';
import { startPracticeSite, type PracticeSite } from '../practice-site/src/practice-site';
import { REFUSED_AT_SIGN_OUT, runProgram, type RunningProgram } from './program/running-program';
import { sharedByTests } from './program/shared-by-tests';

let site: PracticeSite;
let program: RunningProgram;
let viewer: Page;

sharedByTests(
  async () => {
    site = await startPracticeSite();
    program = await runProgram({
      siteAddress: site.address,
      system: 'windows',
      expects: REFUSED_AT_SIGN_OUT,
    });
    const elsewhere = await program.firstPage.context().browser()!.newContext();
    viewer = await elsewhere.newPage();
    await viewer.goto(await program.controls.showLivePicture(0));
  },
  async () => {
    await program.remove();
    await site.close();
  },
);

/** Presses the place in the live picture at which the element is shown. */
async function press(pageName: string, element: Locator): Promise<void> {
  const picture = viewer.getByAltText(pageName, { exact: true });
  await picture.waitFor();
  // A trial click would wait for this too, but the press after it could then count as the second one of a double click.
  await (await element.elementHandle())!.waitForElementState('stable');
  const page = await element.page().evaluate(() => ({ width: innerWidth, height: innerHeight }));
  const [box, drawn] = [(await element.boundingBox())!, (await picture.boundingBox())!];
  await viewer.mouse.click(
    drawn.x + ((box.x + box.width / 2) / page.width) * drawn.width,
    drawn.y + ((box.y + box.height / 2) / page.height) * drawn.height,
  );
}

test('a person without a screen signs in, out and in again through the live picture', async () => {
  const { firstPage, controls } = program;
  for (const isFirst of [true, false]) {
    const opening = firstPage.context().waitForEvent('page');
    await press('Velmora', firstPage.getByTestId('login-button'));
    await press('瀏覽器：登入 Velmora - Velmora', (await opening).getByTestId('person-lin'));
    await firstPage.getByTestId('workspace-route-content').waitFor();
    await expect.poll(() => viewer.locator('nav [aria-pressed=true]').textContent()).toBe('Velmora');
    if (!isFirst) continue;

    await press('Velmora', firstPage.getByRole('button', { name: '檔案', exact: true }));
    await expect.poll(() => controls.menus.shown()).toContain('登出');
    controls.menus.choose('登出');
    await firstPage.getByTestId('login-button').waitFor();
  }
});

test('the whole live picture fits into a browser window of little height', async () => {
  await viewer.setViewportSize({ width: 1366, height: 650 });
  const { y, height } = (await viewer.locator('img').boundingBox())!;
  expect(height).toBeGreaterThan(400);
  expect(y + height).toBeLessThanOrEqual(650);
});

test('the page detects a mouse, so that it shows what appears on hover', async () => {
  const hasMouse = () => matchMedia('(hover: hover) and (pointer: fine)').matches;
  expect(await program.firstPage.evaluate(hasMouse)).toBe(true);
});
