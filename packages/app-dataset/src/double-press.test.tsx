/*
 * Presses each visible opener outside the table twice and expects its menu or panel to be open
 * afterwards, so the second press must not undo the first.
 */
import { openGrid } from '@velmora/test-kit/custom-data/open-grid';
import { clickSteadily } from '@velmora/test-kit/mouse';
import { nextFrames } from '@velmora/test-kit/next-frames';
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import DatasetApp from './dataset-app';

test('a double press on any button that opens a menu or a panel leaves it open', async () => {
  await openGrid(DatasetApp, { fields: {}, rows: [{ title: '第一列' }] });
  await expect.element(page.getByText('第一列')).toBeVisible();
  // The list is fixed before the first press, so buttons inside an opened panel are not added to
  // it.
  const openers = [...document.querySelectorAll<HTMLElement>('button[aria-expanded=false]:not(:disabled)')]
    .filter((button) => button.checkVisibility({ opacityProperty: true }) && !button.closest('table'))
    .map((button) => [button.ariaLabel ?? button.textContent, button] as const);
  // Guards against a list that is empty or too short, with which the loop would prove little.
  expect(openers.map(([name]) => name)).toEqual(expect.arrayContaining(['篩選', '排序']));
  for (const [name, button] of openers) {
    await clickSteadily(button, 2, 300);
    await nextFrames();
    // The name is compared along with the state so that a failure tells which button it was.
    expect([name, button.ariaExpanded]).toEqual([name, 'true']);
    await userEvent.keyboard('{Escape}');
    // If Escape has not closed it, a click does, so the next opener starts with this one closed.
    if (button.ariaExpanded === 'true') await userEvent.click(button);
    await expect.poll(() => button.ariaExpanded).toBe('false');
  }
});
