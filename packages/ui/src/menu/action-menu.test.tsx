/*
 * Checks the menus through real keys and presses: which rows can be chosen, what closes a menu,
 * and where the focus goes afterwards. Small owner components hold the open state or the point, as
 * the menus do not keep these themselves, except for the choice menu, which opens from its own
 * trigger. Many steps wait for the menu to appear or go before the next key, because a key goes to
 * whatever has the focus at that moment.
 */
import type { ActionMenuRow } from '@velmora/core/form/action-menu-row';
import { limitHeldKeys } from '@velmora/core/web/keyboard/limit-held-keys';
import { nextFrames } from '@velmora/test-kit/next-frames';
import { withMotion } from '@velmora/test-kit/with-motion';
import { useState } from 'react';
import { expect, onTestFinished, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { ConfirmDialog } from '../modal/confirm-dialog';
import { ModalShell } from '../modal/modal-shell';
import { TextQuestionDialog } from '../modal/text-question-dialog';
import { ActionMenu } from './action-menu';
import { ChoiceMenu } from './choice-menu';
import { PointMenu } from './point-menu';

withMotion();

const button = (name: string) => page.getByRole('button', { name });
const menu = () => page.getByRole('menu');
/**
 * Gives undefined while no row is highlighted, so a poll simply goes on until the expected row is.
 */
const highlighted = () => document.querySelector('[data-highlighted]')?.textContent;

function More({ rows }: { rows: readonly ActionMenuRow[] }) {
  const [isOpen, setIsOpen] = useState(false);
  return <ActionMenu open={isOpen} onOpenChange={setIsOpen} trigger="⋯" triggerLabel="更多" rows={rows} />;
}

test('the keys move between enabled items and choose one, and the focus returns to the trigger', async () => {
  const ran: string[] = [];
  // `void` drops the new length that `push` returns.
  const run = (name: string) => () => void ran.push(name);
  await render(
    <More
      rows={[
        { key: 'rename', label: '重新命名', run: run('rename') },
        { divider: true },
        { key: 'more', label: '更多動作', heading: true, run: run('heading') },
        { key: 'off', label: '停用', disabled: true, run: run('off') },
        { key: 'switch', label: '允許換行', toggle: true, href: 'https://example.com', run: run('switch') },
        { key: 'copy', label: '複製連結', keepsOpen: true, run: run('copy') },
        { key: 'delete', label: '刪除', danger: true, run: run('delete') },
      ]}
    />,
  );
  await expect.element(button('更多')).toBeInTheDocument();
  await userEvent.keyboard('{Tab}{Enter}');
  await expect.poll(highlighted).toBe('重新命名');
  // The arrow passes over the divider, the heading and the disabled row. Enter on the first two of
  // these names leaves the menu open, which is why the next arrow still works; the third closes
  // it.
  for (const next of ['允許換行', '複製連結', '刪除']) {
    await userEvent.keyboard('{ArrowDown}');
    await expect.poll(highlighted).toBe(next);
    // Stays false even after Enter on the switch, because the mark follows `active` in the row and
    // nothing here changes that.
    await expect.element(page.getByRole('menuitemcheckbox')).toHaveAttribute('aria-checked', 'false');
    await userEvent.keyboard('{Enter}');
  }
  await expect.element(menu()).not.toBeInTheDocument();
  // "rename" is missing although it was highlighted first: the Enter that opened the menu did not
  // choose it as well.
  expect(ran).toEqual(['switch', 'copy', 'delete']);
  await expect.element(button('更多')).toHaveFocus();
});

test.each(['Enter', ' '])(
  'holding down the key "%s" opens the menu, but chooses nothing in it',
  async (key) => {
    // Registers what `limitHeldKeys` returns to run at the end of the test, so that the limit does
    // not reach into later tests.
    onTestFinished(limitHeldKeys());
    const run = vi.fn();
    await render(<More rows={[{ key: 'send', label: '立即傳送', run }]} />);
    ((await button('更多').findElement()) as HTMLElement).focus();
    // Sends nine key presses without a release between them, then one release, as a held key does.
    // The first opens the menu and the others arrive with the row already highlighted.
    await userEvent.keyboard(`{${key}>9/}`);
    await expect.poll(highlighted).toBe('立即傳送');
    expect(run).not.toHaveBeenCalled();
    await userEvent.keyboard(`{${key}}`);
    expect(run).toHaveBeenCalledOnce();
  },
);

test.each(['a menu of actions', 'a menu of choices'])(
  'a person who opens %s while writing goes on in their text, without the mouse or Tab',
  async (kind) => {
    const choices = [{ value: 'a', label: '甲' }];
    await render(
      <>
        <textarea style={{ marginRight: 300 }} />
        {kind === 'a menu of choices' ? (
          <ChoiceMenu label="更多" trigger="⋯" value={null} onValueChange={() => {}} choices={choices} />
        ) : (
          <More rows={[{ key: 'a', label: '甲' }]} />
        )}
      </>,
    );
    const text = page.getByRole('textbox');
    await text.click();
    // Leaves the caret between "a" and "b", so the final text also shows whether the caret kept
    // its place.
    await userEvent.keyboard('ab{ArrowLeft}');
    for (const close of [() => page.getByText('甲').click(), () => userEvent.keyboard('{Escape}')]) {
      await button('更多').click();
      await expect.element(menu()).toBeVisible();
      await close();
      await expect.element(menu()).not.toBeInTheDocument();
      await expect.element(text).toHaveFocus();
      await userEvent.keyboard('c');
    }
    // Both rounds type at the same caret: "ab" becomes "acb" after a choice and "accb" after
    // Escape. A caret moved to the end would give "abcc".
    await expect.element(text).toHaveValue('accb');
  },
);

test('a link item opens a new window, and a disabled one does nothing', async () => {
  await render(
    <More
      rows={[
        { key: 'site', label: '網站', href: 'https://example.com/' },
        { key: 'off', label: '停用', href: 'https://example.com/', disabled: true },
      ]}
    />,
  );
  await button('更多').click();
  const [site, off] = document.querySelectorAll<HTMLAnchorElement>('a[role=menuitem]');
  expect([site!.href, site!.target, site!.rel]).toEqual([
    'https://example.com/',
    '_blank',
    'noopener noreferrer',
  ]);
  // A link without `href` leads nowhere, so the browser has nothing to open even if the press
  // reaches it.
  expect(off!.hasAttribute('href')).toBe(false);
  await userEvent.keyboard('{Escape}');
});

test('a press outside closes the menu, and does not reach what is below', async () => {
  const heard = vi.fn();
  await render(
    <>
      <button onMouseDown={heard} onClick={heard} style={{ marginRight: 400 }}>
        旁邊
      </button>
      <More rows={[{ key: 'a', label: '甲' }]} />
    </>,
  );
  await button('更多').click();
  await expect.element(menu()).toBeInTheDocument();
  // `force` skips the check that the button can receive the press, which the open menu prevents.
  await page.getByText('旁邊').click({ force: true });
  await expect.element(menu()).not.toBeInTheDocument();
  expect(heard).not.toHaveBeenCalled();
  await button('旁邊').click();
  // One press is heard twice, as mouse down and as click. This shows that the silence before came
  // from the menu and not from a dead listener.
  expect(heard).toHaveBeenCalledTimes(2);
});

test.each(['dialog', 'question'])(
  'a %s that an item opens returns the focus to the menu’s trigger',
  async (kind) => {
    function Screen() {
      const [isOpen, setIsOpen] = useState(false);
      const shut = () => setIsOpen(false);
      return (
        <>
          <More rows={[{ key: 'open', label: '打開', run: () => setIsOpen(true) }]} />
          {kind === 'dialog' && isOpen && <ModalShell title="視窗" onClose={shut} />}
          {kind === 'question' && (
            <ConfirmDialog open={isOpen} title="確定？" onConfirm={shut} onCancel={shut} />
          )}
        </>
      );
    }
    await render(<Screen />);
    await button('更多').click();
    await page.getByRole('menuitem').click();
    // The two kinds put their first focus in different places: the dialog on itself, the question
    // on its cancel button.
    const opened = kind === 'dialog' ? page.getByRole('dialog') : button('取消');
    await expect.element(opened).toHaveFocus();
    // A closing menu can move the focus some frames later, so a single check right after opening
    // could pass too early.
    await nextFrames();
    await expect.element(opened).toHaveFocus();
    await userEvent.keyboard('{Escape}');
    await expect.element(opened).not.toBeInTheDocument();
    await expect.element(button('更多')).toHaveFocus();
  },
);

test('a point menu opens at the pointer, moves with the next right click, and closes before the dialog below it', async () => {
  const closeDialog = vi.fn();
  const ran = vi.fn();
  function Screen() {
    const [at, setAt] = useState<{ x: number; y: number } | null>(null);
    return (
      <ModalShell title="畫布" onClose={closeDialog}>
        <div
          data-test="canvas"
          style={{ height: 300 }}
          onContextMenu={(event) => {
            event.preventDefault();
            setAt({ x: event.clientX, y: event.clientY });
          }}
        />
        <PointMenu
          at={at}
          onClose={() => setAt(null)}
          rows={[{ key: 'save', label: '下載原圖', run: ran }]}
        />
      </ModalShell>
    );
  }
  await render(<Screen />);
  const canvas = document.querySelector('[data-test=canvas]')!;
  const placeOf = (element: Element) => element.getBoundingClientRect();
  // Clicks at a point relative to the canvas and waits until the corner of the menu is less than a
  // pixel away from it, horizontally and vertically. The wait also covers a menu that first has to
  // move from its old point.
  const rightClick = async (x: number, y: number) => {
    await page.elementLocator(canvas).click({ button: 'right', position: { x, y } });
    const away = () => {
      const { left, top } = placeOf(menu().element());
      return Math.max(Math.abs(left - placeOf(canvas).left - x), Math.abs(top - placeOf(canvas).top - y));
    };
    await expect.poll(away).toBeLessThan(1);
  };
  await rightClick(300, 40);
  await rightClick(20, 20);
  await userEvent.keyboard('{Escape}');
  await expect.element(menu()).not.toBeInTheDocument();
  // The first Escape belongs to the menu on top; the dialog hears only the one at the end.
  expect(closeDialog).not.toHaveBeenCalled();

  await rightClick(20, 20);
  // Radix takes a release over an item as a choice even without a press there. The right click
  // that opens the menu can end in that way, so such a release must choose nothing.
  const release = new PointerEvent('pointerup', { bubbles: true });
  (await page.getByRole('menuitem').findElement()).dispatchEvent(release);
  expect(ran).not.toHaveBeenCalled();
  // Shows that the row can still be chosen with the keys after the ignored release.
  await userEvent.keyboard('{ArrowDown}{Enter}');
  expect(ran).toHaveBeenCalledOnce();
  await expect.element(menu()).not.toBeInTheDocument();
  await userEvent.keyboard('{Escape}');
  expect(closeDialog).toHaveBeenCalledOnce();
});

test('a choice menu marks the current choice, reports every pick, and ends with its one action', async () => {
  const picked = vi.fn();
  const manage = vi.fn();
  const draw = (value: 'open' | 'shut' | null) => (
    <ChoiceMenu
      value={value}
      onValueChange={picked}
      choices={[
        { value: 'open', label: '未封存' },
        { value: 'shut', label: '已封存', detail: '只能讀' },
      ]}
      trigger="篩選"
      footer={{ label: '管理', onSelect: manage }}
    />
  );
  const screen = await render(draw('open'));
  const choice = (name: string) => page.getByRole('menuitemradio', { name });
  await button('篩選').click();
  await expect.element(choice('未封存')).toHaveAttribute('aria-checked', 'true');
  // Measures the letters themselves through a range, since the box of an element can start before
  // its text.
  const left = async (name: string) => {
    const words = await page.getByText(name, { exact: true }).findElement();
    const range = document.createRange();
    range.selectNodeContents(words);
    return range.getBoundingClientRect().left;
  };
  // Only the first choice has a mark, so equal edges show that the other rows keep the space for
  // it. With a precision of 0 the edges may differ by less than half a pixel.
  expect(await left('已封存')).toBeCloseTo(await left('未封存'), 0);
  expect(await left('管理')).toBeCloseTo(await left('未封存'), 0);
  await choice('未封存').click();
  // Picking the choice that is already current is reported too.
  expect(picked).toHaveBeenCalledExactlyOnceWith('open');

  await screen.rerender(draw(null));
  await button('篩選').click();
  // With null no choice is current, so no mark may be drawn in the menu.
  expect(document.querySelector('[role=menu] svg')).toBeNull();
  await page.getByRole('menuitem', { name: '管理' }).click();
  expect(manage).toHaveBeenCalledOnce();
  await expect.element(menu()).not.toBeInTheDocument();
});

test.each(['in a dialog', 'in place'])('an input that an item shows %s keeps the focus', async (where) => {
  function Screen() {
    const [isRenaming, setIsRenaming] = useState(false);
    // Both fields appear while the menu is closing, one beside the trigger and one in a dialog of
    // its own.
    const field =
      where === 'in place' ? (
        <input autoFocus />
      ) : (
        <TextQuestionDialog title="名稱" testId="name" onAnswer={() => setIsRenaming(false)} />
      );
    return (
      <>
        <More rows={[{ key: 'rename', label: '重新命名', run: () => setIsRenaming(true) }]} />
        {isRenaming && field}
      </>
    );
  }
  await render(<Screen />);
  await button('更多').click();
  await page.getByRole('menuitem').click();
  // Radix returns the focus from a closed menu in a timer with no delay.
  await new Promise((done) => setTimeout(done));
  // The keys are sent without a click on the input first, so the text arrives there only if it
  // still has the focus.
  await userEvent.keyboard('abc');
  await expect.element(page.getByRole('textbox')).toHaveValue('abc');
});
