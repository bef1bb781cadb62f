/*
 * Renders the button without views, with one and with two, and collects the names of the views it
 * opens.
 */
import { expect, test } from 'vitest';
import { page } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { ViewSettingsButton } from './view-settings-button';

test('the gear button opens the settings of the only view on the screen, or asks which one is meant', async () => {
  const opened: string[] = [];
  const barOf = (...names: string[]) => (
    <ViewSettingsButton
      views={names.map((name) => ({ id: name, name }))}
      label="看板設定"
      onOpen={({ id }) => opened.push(id)}
    />
  );
  const gear = page.getByRole('button', { name: '看板設定' });
  const { rerender } = await render(barOf());
  await expect.element(gear).not.toBeInTheDocument();
  await rerender(barOf('選書'));
  await gear.click();
  await rerender(barOf('選書', '活動準備'));
  // With two views this click only opens the menu. A view opened too early would be an extra entry
  // in the list checked at the end.
  await gear.click();
  await page.getByRole('menuitem', { name: '活動準備' }).click();
  expect(opened).toEqual(['選書', '活動準備']);
});
