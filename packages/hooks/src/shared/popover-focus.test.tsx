/*
 * Opens a real popover in the browser and follows the focus through it by keyboard. The hook's
 * handlers are wired as a caller would do it: the `ref` and the key handler on the menu's element,
 * the open handler on the panel.
 */
import { PopoverPanel } from '@velmora/ui/menu/popover-panel';
import { useState } from 'react';
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { page, userEvent } from 'vitest/browser';
import { usePopoverFocus } from './popover-focus';

/**
 * The last three buttons are disabled, taken out of the Tab order or hidden, so the last control
 * that Shift+Tab may reach is the one that clears the filters.
 */
function Menu() {
  const [isOpen, setIsOpen] = useState(false);
  const { holdMenu, onOpenAutoFocus, onMenuKeyDown, focusMenu } = usePopoverFocus();
  return (
    <PopoverPanel
      open={isOpen}
      onOpenChange={setIsOpen}
      trigger={<button>篩選</button>}
      onOpenAutoFocus={onOpenAutoFocus}
    >
      <div ref={holdMenu} role="group" aria-label="篩選" tabIndex={-1} onKeyDown={onMenuKeyDown}>
        <input aria-label="標題" />
        <button onClick={focusMenu}>清除篩選</button>
        <button disabled>停用</button>
        <button tabIndex={-1}>略過</button>
        <button style={{ display: 'none' }}>隱藏</button>
      </div>
    </PopoverPanel>
  );
}

test('the menu itself gets the focus, and Shift+Tab does not leave it', async () => {
  await render(<Menu />);
  await page.getByRole('button', { name: '篩選' }).click();
  const title = page.getByRole('textbox', { name: '標題' });
  const menu = page.getByRole('group', { name: '篩選' });
  await expect.element(menu).toHaveFocus();
  // The first Tab reaches the input, the second the clear button, and Enter presses it, which
  // calls `focusMenu`.
  await userEvent.keyboard('{Tab}{Tab}{Enter}');
  await expect.element(menu).toHaveFocus();
  await userEvent.keyboard('{Shift>}{Tab}{/Shift}');
  await expect.element(page.getByRole('button', { name: '清除篩選' })).toHaveFocus();
  // From an input, Tab uses the browser's own order.
  await userEvent.keyboard('{Shift>}{Tab}{/Shift}');
  await expect.element(title).toHaveFocus();
});
