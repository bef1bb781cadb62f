/*
 * Tests the three kinds of tabs in a browser, because focus, focus rings, widths and visibility
 * need real layout and real input. The first test passes a fixed `value` and a mock, so it sees
 * each request to change the tab. The others have an `Owner` that keeps the value in state, so a
 * picked tab opens and its panel can be examined.
 */
import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { userEvent, type Locator } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { FormRail, FormRailPane } from './form-rail';
import { SegmentedTabs } from './segmented-tabs';
import { TabRail, TabRailPanel } from './tab-rail';

/**
 * The counts are the edge cases of the badge: none at 0, the largest number shown in full, and the
 * first one that is cut to "99+".
 */
const TABS = [
  { value: 'a', label: '甲', count: 0 },
  { value: 'b', label: '乙', count: 99 },
  { value: 'c', label: '丙', count: 100 },
] as const;

test('in a row of tabs the arrow keys only move the focus; Enter and a click open a tab once', async () => {
  const picked = vi.fn();
  const screen = await render(<SegmentedTabs label="種類" value="a" onValueChange={picked} tabs={TABS} />);
  const tabs = screen.getByRole('tab').elements();
  expect(tabs.map((tab) => tab.textContent)).toEqual(['甲', '乙99', '丙99+']);
  const widths = tabs.map((tab) => Math.round(tab.getBoundingClientRect().width));
  // The texts differ in length, so a single rounded width shows that the tabs share the row
  // equally.
  expect(new Set(widths).size).toBe(1);

  // This tab is already open, so the click only moves the focus and does not call `picked`. The
  // ring must be absent after a press and appear after the arrow key below.
  await screen.getByRole('tab', { name: '甲' }).click();
  expect(document.activeElement!.matches(':focus-visible')).toBe(false);
  await userEvent.keyboard('{ArrowRight}');
  await expect.element(screen.getByRole('tab', { name: '乙' })).toHaveFocus();
  expect(document.activeElement!.matches(':focus-visible')).toBe(true);
  expect(picked).not.toHaveBeenCalled();
  await userEvent.keyboard('{Enter}');
  await screen.getByRole('tab', { name: '丙' }).click();
  // One call for Enter and one for the click. A tab that reacted to both the key and the click
  // that the browser makes from it would add a second 'b'.
  expect(picked.mock.calls).toEqual([['b'], ['c']]);
  // The mock does not change `value`, so 甲 stays open whatever was picked.
  await expect.element(screen.getByRole('tab', { name: '甲' })).toHaveAttribute('aria-selected', 'true');
});

test('typed text is kept while another tab is open only if the panel stays mounted', async () => {
  function Owner() {
    const [value, setValue] = useState<'a' | 'b' | 'c'>('a');
    return (
      <TabRail label="分頁" testPrefix="tab" value={value} onValueChange={setValue} tabs={TABS}>
        <TabRailPanel value="a" forceMount>
          <input aria-label="留著" />
        </TabRailPanel>
        <TabRailPanel value="b">
          <input aria-label="不留" />
        </TabRailPanel>
        <TabRailPanel value="c" forceMount>
          <input aria-label="還沒開過" />
        </TabRailPanel>
      </TabRail>
    );
  }
  const screen = await render(<Owner />);
  await screen.getByLabelText('留著').fill('字');
  // This closes 甲. Its panel has `forceMount` and was open before, so it is hidden but stays in
  // the page with its text.
  await screen.getByText('乙').click();
  await expect.element(screen.getByLabelText('留著')).not.toBeVisible();
  await screen.getByLabelText('不留').fill('字');
  // This removes the panel of 乙, which has no `forceMount`. The panel of 丙 has it, but was never
  // open, so only one panel is left in the page.
  await screen.getByText('甲').click();
  await expect.element(screen.getByLabelText('留著')).toBeVisible();
  await expect.element(screen.getByLabelText('留著')).toHaveValue('字');
  // A panel that nobody has opened costs nothing.
  expect(screen.container.querySelectorAll('[role=tabpanel]')).toHaveLength(1);
  // The outline of a focused panel must not cover the first letters.
  const leftOf = async (found: Locator) => (await found.findElement()).getBoundingClientRect().left;
  // The panel's padding puts the input to the right of the panel's own left edge, and the
  // difference is that gap in pixels.
  expect(
    (await leftOf(screen.getByLabelText('留著'))) - (await leftOf(screen.getByRole('tabpanel'))),
  ).toBeGreaterThan(4);
});

test('after a click on a tab, the person can write at once if its panel begins with a text box; the keyboard stays on the tabs', async () => {
  function Owner() {
    const [value, setValue] = useState<'a' | 'b' | 'c'>('a');
    return (
      <TabRail label="分頁" testPrefix="tab" value={value} onValueChange={setValue} tabs={TABS}>
        <TabRailPanel value="b">
          <input aria-label="名稱" />
        </TabRailPanel>
        <TabRailPanel value="c">
          <button>新增</button>
          <input aria-label="備註" />
        </TabRailPanel>
      </TabRail>
    );
  }
  const screen = await render(<Owner />);
  // Radix changes the tab on mouse down, so the panel is there when the click event looks for its
  // first box.
  await screen.getByText('乙').click();
  await userEvent.keyboard('word');
  await expect.element(screen.getByLabelText('名稱')).toHaveValue('word');
  // The first control of this panel is a button and not the text box, so the focus stays on the
  // tab.
  await screen.getByText('丙').click();
  await expect.element(screen.getByRole('tab', { name: '丙' })).toHaveFocus();
  await userEvent.keyboard('{ArrowLeft}');
  await expect.element(screen.getByRole('tab', { name: '乙' })).toHaveFocus();
  // A click event that comes from a key has a `detail` of 0. The panel opens, but its text box
  // does not take the focus as it did after the mouse click.
  await userEvent.keyboard('{Enter}');
  await expect.element(screen.getByLabelText('名稱')).toBeVisible();
  await expect.element(screen.getByRole('tab', { name: '乙' })).toHaveFocus();
});

test('in a settings form, the down arrow opens the next tab at once', async () => {
  function Owner() {
    const [value, setValue] = useState<'a' | 'b' | 'c'>('a');
    return (
      <FormRail label="設定" testPrefix="rail" value={value} onValueChange={setValue} tabs={TABS}>
        <FormRailPane value="a">甲的內容</FormRailPane>
        <FormRailPane value="b">乙的內容</FormRailPane>
      </FormRail>
    );
  }
  // The page must give the form at least 480 px. In a narrower one the tabs are horizontal and the
  // down arrow does nothing.
  const screen = await render(<Owner />);
  expect(screen.container.querySelector('[data-test=rail-count-a]')).toBeNull();
  expect(screen.container.querySelector('[data-test=rail-count-b]')?.textContent).toBe('99');
  // Without `exact`, the text would also match 甲的內容 in the open panel.
  await screen.getByText('甲', { exact: true }).click();
  await userEvent.keyboard('{ArrowDown}');
  await expect.element(screen.getByText('乙的內容')).toBeVisible();
  // The panes have no `forceMount`, so a closed one is removed and not just hidden.
  await expect.element(screen.getByText('甲的內容')).not.toBeInTheDocument();
});

test('in a narrow settings form the tabs are above the content, and the left and right arrow keys are used', async () => {
  function Owner() {
    const [value, setValue] = useState<'a' | 'b' | 'c'>('a');
    return (
      <div style={{ width: 360 }}>
        <FormRail label="設定" testPrefix="rail" value={value} onValueChange={setValue} tabs={TABS}>
          <FormRailPane value="b">乙的內容</FormRailPane>
        </FormRail>
      </div>
    );
  }
  // The 360 px of the parent are below the limit of 480, so the form puts its tabs across the top.
  const screen = await render(<Owner />);
  await screen.getByText('甲', { exact: true }).click();
  await userEvent.keyboard('{ArrowRight}');
  await expect.element(screen.getByText('乙的內容')).toBeVisible();
  // The panel has the full width of the form. A list beside it would take part of the 360 px.
  expect((await screen.getByRole('tabpanel').findElement()).clientWidth).toBe(360);
});
