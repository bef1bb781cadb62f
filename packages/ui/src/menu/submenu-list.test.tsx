/*
 * Runs the list of submenus inside a real panel, with the browser's own pointer, keyboard and
 * layout. Every test starts from `openPanel`, which leaves the focus on the first row, and the key
 * presses rely on that. The tests follow which menu is in the document and where the focus is.
 */
import { nextFrames } from '@velmora/test-kit/next-frames';
import { passTime } from '@velmora/test-kit/pass-time';
import { useState } from 'react';
import { afterEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { PopoverPanel } from './popover-panel';
import { SubmenuList } from './submenu-list';

const row = (name: string) => page.getByRole('button', { name });
const menu = (name: string) => page.getByRole('menu', { name });

// Moves the pointer off the rows, so that it cannot open a menu in the next test.
afterEach(() => userEvent.unhover(document.body));

const GROUPS = ['帳號', '工作空間', '應用程式'].map((label) => ({
  key: label,
  label,
  rows: ['甲', '乙', '丙', '丁'].map((name) => ({ key: name, label: `${label}${name}` })),
}));

function Panel() {
  const [isOpen, setIsOpen] = useState(false);
  return (
    <PopoverPanel
      open={isOpen}
      onOpenChange={setIsOpen}
      trigger={<button>選單</button>}
      align="start"
      className="w-48"
    >
      <SubmenuList groups={GROUPS} active={isOpen} rowClassName="h-8 px-3" />
    </PopoverPanel>
  );
}

async function openPanel() {
  await render(<Panel />);
  await row('選單').click();
  await expect.element(row('帳號')).toHaveFocus();
}

test('the pointer opens menus without moving the focus, replaces them, and a press keeps the open one', async () => {
  await openPanel();
  await row('工作空間').hover();
  await expect.element(menu('工作空間')).toBeInTheDocument();
  await expect.element(row('帳號')).toHaveFocus();
  // Radix would toggle the menu closed on this press; the row prevents that for a menu opened by
  // hovering.
  await row('工作空間').click();
  await expect.element(menu('工作空間')).toBeInTheDocument();

  await row('應用程式').hover();
  await expect.element(menu('應用程式')).toBeInTheDocument();
  await expect.element(menu('工作空間')).not.toBeInTheDocument();
  await page.getByRole('menuitem', { name: '應用程式乙' }).hover();
  await expect.element(page.getByRole('menuitem', { name: '應用程式乙' })).toHaveFocus();
  // Longer than the 300 ms after which a left row closes its menu, so a wait that was not
  // cancelled on entering the menu would show here.
  await passTime(400);
  await nextFrames();
  await expect.element(menu('應用程式')).toBeInTheDocument();
  await userEvent.unhover(document.body);
  await expect.element(menu('應用程式')).not.toBeInTheDocument();
  await expect.element(row('應用程式')).toHaveFocus();
});

test('the arrow keys move into a menu and back; Escape closes the menu, and the next one the panel', async () => {
  await openPanel();
  await userEvent.keyboard('{ArrowRight}');
  await expect.element(page.getByRole('menuitem', { name: '帳號甲' })).toHaveFocus();
  await userEvent.keyboard('{ArrowLeft}');
  await expect.element(row('帳號')).toHaveFocus();

  await userEvent.keyboard('{Enter}');
  await expect.element(page.getByRole('menuitem', { name: '帳號甲' })).toHaveFocus();
  // The menu stops this Escape from going further, otherwise the panel would close along with it.
  await userEvent.keyboard('{Escape}');
  await expect.element(menu('帳號')).not.toBeInTheDocument();
  await expect.element(row('帳號')).toHaveFocus();
  await userEvent.keyboard('{Escape}');
  await expect.element(row('帳號')).not.toBeInTheDocument();
  await expect.element(row('選單')).toHaveFocus();
});

test('a menu without room beside its row opens below it', async () => {
  const { innerWidth: width, innerHeight: height } = window;
  // With a root font size of 16 px, the menu needs 15 × 16 + 4 = 244 px plus the window's padding.
  // The panel takes 12 × 16 = 192 px of the 400, which leaves about 208 at most.
  await page.viewport(400, 700);
  await openPanel();
  await userEvent.keyboard('{ArrowRight}');
  const place = () => menu('帳號').element().getBoundingClientRect();
  // The 4 is the row's `SIDE_OFFSET`. The menu's top is polled because it is positioned only after
  // opening, and may differ by less than half a pixel.
  await expect
    .poll(() => place().top)
    .toBeCloseTo((await row('帳號').findElement()).getBoundingClientRect().bottom + 4, 0);
  // The size applies to the page and not to the rendered panel, so it is set back for whatever
  // runs next.
  await page.viewport(width, height);
});
