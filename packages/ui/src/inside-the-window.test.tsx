/*
 * Checks that menus, panels and lists stay usable in a window too low for them. Each test first
 * sets the window height and fixes the control at half of it, so that neither side has room, then
 * opens the control and polls until the important parts can be seen. Being seen means that the
 * browser finds the element at its own top and bottom edges, not just that it exists.
 */
import { useState, type ReactNode } from 'react';
import { afterEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { DatetimePicker } from './datetime/datetime-picker';
import { ComboboxSelect } from './form/combobox/combobox-select';
import { ActionMenu } from './menu/action-menu';
import { ChoiceMenu } from './menu/choice-menu';
import { PointMenu } from './menu/point-menu';
import { PopoverPanel } from './menu/popover-panel';

/**
 * The height in pixels at the top of the window that a box must leave free.
 */
const TITLE_BAR = 32;
/**
 * Read while the module loads, before a test changes the window. The size outlasts a test, so it
 * is restored after each one.
 */
const usual = { width: window.innerWidth, height: window.innerHeight };
afterEach(() => page.viewport(usual.width, usual.height));

const rows = Array.from({ length: 10 }, (_, at) => ({ key: `${at}`, value: `${at}`, label: `第 ${at} 項` }));

/**
 * In a window 400 high the control starts at 200, which leaves at most 200 pixels on either side,
 * too few for ten rows of 32.
 */
async function renderAtMidHeight(windowHeight: number, control: ReactNode) {
  await page.viewport(1280, windowHeight);
  await render(<div style={{ position: 'fixed', top: '50%', left: 400, width: 300 }}>{control}</div>);
}

/** Returns whether the whole height of the element is visible. */
function isInView(element: Element): boolean {
  const { top, bottom, left, width } = element.getBoundingClientRect();
  // Outside of the window `elementFromPoint` gives null, and where something covers the element it
  // gives that other thing; `contains` is false for both. The distance of 2 pixels keeps the
  // points off the exact edges.
  const shows = (y: number) => element.contains(document.elementFromPoint(left + width / 2, y));
  return top >= TITLE_BAR && shows(top + 2) && shows(bottom - 2);
}

function Box({ kind }: { kind: string }) {
  const [open, onOpenChange] = useState(false);
  const [at] = useState({ x: 400, y: 200 });
  const opening = { open, onOpenChange };
  if (kind === 'ActionMenu') return <ActionMenu {...opening} trigger="⋯" triggerLabel="更多" rows={rows} />;
  if (kind === 'ChoiceMenu')
    return <ChoiceMenu value="0" onValueChange={() => {}} choices={rows} trigger="選" />;
  if (kind === 'PopoverPanel') {
    return (
      <PopoverPanel {...opening} trigger={<button>開</button>}>
        {rows.map(({ key, label }) => (
          <p key={key} className="h-8">
            {label}
          </p>
        ))}
      </PopoverPanel>
    );
  }
  return (
    <>
      <button onClick={() => onOpenChange(true)}>開</button>
      <PointMenu at={open ? at : null} onClose={() => onOpenChange(false)} rows={rows} />
    </>
  );
}

test.each(['ActionMenu', 'PointMenu', 'ChoiceMenu', 'PopoverPanel'])(
  'a %s without room above or below stays inside of the window, and scrolls to its last row',
  async (kind) => {
    await renderAtMidHeight(400, <Box kind={kind} />);
    await page.getByRole('button').click();
    const box = document.querySelector('[role=menu], [role=dialog]')!;
    await expect.poll(() => isInView(box)).toBe(true);
    // The browser limits the distance to what can be scrolled, so a large number means the end.
    box.scrollTo({ top: 1000 });
    await expect.poll(() => isInView(page.getByText('第 9 項').element())).toBe(true);
    await userEvent.keyboard('{Escape}');
  },
);

test('a date picker without room above or below covers its field and shows every week', async () => {
  const value = '2026-08-15T12:00:00.000Z';
  await renderAtMidHeight(800, <DatetimePicker mode="datetime" value={value} onChange={() => {}} />);
  document.querySelector<HTMLElement>('[data-test=datetime-picker]')!.click();
  // August 2026 begins on a Saturday and ends on a Monday, so it touches six weeks whether they
  // start on Sunday or Monday. Its first and last day and the button below stand for the full
  // height.
  for (const name of [/^2026年8月1日/, /^2026年8月31日/, '完成']) {
    await expect.poll(() => isInView(page.getByRole('button', { name }).element())).toBe(true);
  }
});

test('if the window makes the list of a combobox low, it still opens with its picked row in view', async () => {
  await renderAtMidHeight(360, <ComboboxSelect aria-label="項目" options={rows} value="7" />);
  await page.getByRole('combobox').click();
  // Proves that the window really cuts the list. In a list with room for all rows, the next check
  // would pass without any scrolling.
  await expect.poll(() => page.getByRole('listbox').element().clientHeight).toBeLessThan(200);
  await expect.poll(() => isInView(page.getByRole('option', { name: '第 7 項' }).element())).toBe(true);
});
