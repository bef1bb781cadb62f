/*
 * Checks in a browser that a menu and its submenu can be used while focus and caret stay in a text
 * editor. Each test starts with `openList`, which renders `Editor`, sets the caret and opens the
 * menu with the "+" button. Presses on items and the closing of the dialog are pushed to the
 * shared `picked`, so its order shows what has acted. The tests cover picking, the order in which
 * Escape closes things, and the pointer's path from an item into the submenu.
 */
import { compose } from '@velmora/test-kit/input-method';
import { nextFrames } from '@velmora/test-kit/next-frames';
import { passTime, stopTime } from '@velmora/test-kit/pass-time';
import { withMotion } from '@velmora/test-kit/with-motion';
import { useState } from 'react';
import { afterEach, beforeEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { ModalShell } from '../modal/modal-shell';
import { DropdownMenu } from './dropdown-menu';
import { DropdownMenuItem } from './dropdown-menu-item';
import { MENU_ROW_CLASS } from './dropdown-menu-look';
import { DropdownMenuSub } from './dropdown-menu-sub';
import type { MenuReference } from './menu-reference';

withMotion();

let picked: string[] = [];
beforeEach(() => {
  picked = [];
});
afterEach(() => userEvent.unhover(document.body));

/**
 * A string name also matches a part of the accessible name, so `row('統計')` finds the item although
 * its label is "統計，已選" while it is checked.
 */
const row = (name: string) => page.getByRole('menuitem', { name });
/**
 * Focus and selection are compared together, because either can move without the other.
 */
const caret = () => {
  const { anchorNode, anchorOffset } = getSelection()!;
  return [document.activeElement?.getAttribute('aria-label'), anchorNode?.textContent, anchorOffset];
};

/** An editor in a dialog. The "+" beside it opens and closes the list of blocks at the caret. */
function Editor() {
  const [at, setAt] = useState<MenuReference>();
  const toggle = () => {
    // The rectangle is measured once per press, so the menu keeps its place. This needs a
    // selection, so the caret must be set before the button is pressed.
    const caretBox = getSelection()!.getRangeAt(0).getBoundingClientRect();
    setAt(at ? undefined : { getBoundingClientRect: () => caretBox });
  };
  return (
    <ModalShell title="文檔" onClose={() => picked.push('dialog')}>
      <button
        data-chip
        onMouseDown={(event) => {
          // Without this the browser would move the focus from the editor to the button.
          event.preventDefault();
          // The button is listed in `inside`. Otherwise the same press would first close the menu
          // as a press outside, and this call could open it again.
          toggle();
        }}
      >
        <b>+</b>
      </button>
      <div contentEditable suppressContentEditableWarning role="textbox" aria-label="編輯器">
        一二三四
      </div>
      <DropdownMenu
        open={at !== undefined}
        onOpenChange={(open) => !open && setAt(undefined)}
        reference={at}
        side="bottom"
        align="start"
        title="選擇區塊"
        inside={['[data-chip]']}
        className="w-48"
      >
        <DropdownMenuItem className={MENU_ROW_CLASS} onSelect={() => picked.push('文字')}>
          文字
        </DropdownMenuItem>
        <DropdownMenuItem disabled className={MENU_ROW_CLASS} onSelect={() => picked.push('停用')}>
          停用
        </DropdownMenuItem>
        <DropdownMenuSub label="統計" checked className="w-40">
          {['總和', '平均', '最早', '最晚'].map((name) => (
            <DropdownMenuItem key={name} className={MENU_ROW_CLASS} onSelect={() => picked.push(name)}>
              {name}
            </DropdownMenuItem>
          ))}
        </DropdownMenuSub>
        <DropdownMenuItem className={MENU_ROW_CLASS}>標題</DropdownMenuItem>
        <DropdownMenuItem className={MENU_ROW_CLASS}>清單</DropdownMenuItem>
      </DropdownMenu>
    </ModalShell>
  );
}

async function openList() {
  await render(<Editor />);
  await page.getByRole('textbox').click();
  await userEvent.keyboard('{Home}{ArrowRight}{ArrowRight}');
  await page.getByText('+').click();
  await expect.element(page.getByRole('menu', { name: '選擇區塊' })).toBeInTheDocument();
}

test('the caret stays in its place while the menu is opened, hovered, used and closed', async () => {
  await openList();
  const before = ['編輯器', '一二三四', 2];
  expect(caret()).toEqual(before);
  await row('文字').hover();
  // An item acts only on the main button, so this press must leave `picked` empty.
  await row('文字').click({ button: 'right' });
  await row('停用').click({ force: true });
  expect(picked).toEqual([]);
  await row('文字').click();
  await row('統計').hover();
  await row('平均').click();
  expect(picked).toEqual(['文字', '平均']);
  expect(caret()).toEqual(before);

  await page.getByText('+').click();
  await expect.element(page.getByRole('menu')).not.toBeInTheDocument();
  // Closing a menu can move the focus a little later, so the caret is compared again after some
  // frames.
  await nextFrames();
  expect(caret()).toEqual(before);
});

test('each Escape ends one thing: a composition, the submenu, the menu, the dialog', async () => {
  await openList();
  await row('統計').hover();
  await expect.element(row('總和')).toBeInTheDocument();
  // The first Escape comes during a composition and must leave the submenu open.
  await compose('ㄋㄧ');
  await userEvent.keyboard('{Escape}');
  await compose('');
  await expect.element(row('總和')).toBeInTheDocument();

  await userEvent.keyboard('{Escape}');
  await expect.element(row('總和')).not.toBeInTheDocument();
  await expect.element(row('文字')).toBeInTheDocument();
  await userEvent.keyboard('{Escape}');
  await expect.element(row('文字')).not.toBeInTheDocument();
  // The dialog has not reacted to the Escapes that closed the submenu and the menu.
  expect(picked).toEqual([]);
  await userEvent.keyboard('{Escape}');
  expect(picked).toEqual(['dialog']);
});

test('the pointer can cross other items on its way into a submenu, which closes if the pointer goes in another direction', async () => {
  await openList();
  await expect.element(row('統計，已選')).toBeInTheDocument();
  await row('統計').hover();
  await expect.element(row('最晚')).toBeInTheDocument();
  const { right, bottom } = (await row('統計').findElement()).getBoundingClientRect();
  const other = await row('標題').findElement();
  const move = (x: number, y: number) =>
    other.dispatchEvent(
      new PointerEvent('pointermove', { pointerType: 'mouse', clientX: x, clientY: y, bubbles: true }),
    );
  // React derives `onPointerLeave` from this event and its `relatedTarget`. The handler then
  // stores the area and its time limit.
  (await row('統計').findElement()).dispatchEvent(
    new PointerEvent('pointerout', {
      pointerType: 'mouse',
      clientX: right - 20,
      clientY: bottom,
      bubbles: true,
      relatedTarget: other,
    }),
  );
  stopTime();
  // With the submenu on the right, the area starts 5 px left of the exit point, at `right - 25`,
  // and widens towards the submenu, so `right - 10` is inside.
  move(right - 10, bottom + 5);
  await passTime(200);
  await nextFrames();
  await expect.element(row('最晚')).toBeInTheDocument();
  // `right - 100` is outside of that area. The 200 ms passed are less than the 300 ms of grace, so
  // it is the direction that closes the submenu.
  move(right - 100, bottom + 5);
  await passTime(100);
  await expect.element(row('最晚')).not.toBeInTheDocument();
});
