/*
 * Renders a sidebar with one group of two rows, and checks what it tells screen readers, which
 * counts it shows and what a press reports.
 */
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { SidebarNav } from './sidebar-nav';

test('the current row is marked and still reports a press; a count of 0 is shown', async () => {
  const picked = vi.fn();
  const items = [
    { value: 'a', label: '甲', count: 0 },
    { value: 'b', label: '乙' },
  ];
  const screen = await render(
    <SidebarNav
      groups={[{ title: '帳號', items }]}
      value="a"
      onPick={picked}
      countTestId="count"
      groupTag="h2"
    />,
  );
  const open = screen.getByRole('button', { name: '甲' });
  await expect.element(open).toHaveAttribute('aria-current', 'true');
  await expect.element(screen.getByRole('button', { name: '乙' })).not.toHaveAttribute('aria-current');
  await expect.element(screen.getByRole('heading', { name: '帳號' })).toBeVisible();
  // Only 甲 has a count. Its 0 must be shown, while a row without a count has no pill at all.
  const counts = [...screen.container.querySelectorAll('[data-test=count]')];
  expect(counts.map((count) => count.textContent)).toEqual(['0']);
  // The row is already the current one, but the owner is still told.
  await open.click();
  expect(picked).toHaveBeenCalledExactlyOnceWith('a');
});
