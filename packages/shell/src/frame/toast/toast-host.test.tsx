/*
 * Tests the toast host in a real browser, with a real store behind it. The tests add messages
 * through the store and then act as a person would, with clicks, keys and swipes, and compare what
 * is drawn with what the store still holds. The two differ for a short time, because a closed
 * toast is drawn until its leave animation is over; that is why many checks poll. The later tests
 * draw dialogs and menus beside the host, and check who gets Escape and whether toasts cover
 * anything that must stay in reach.
 */
import { ConfirmDialog } from '@velmora/ui/modal/confirm-dialog';
import { PopoverPanel } from '@velmora/ui/menu/popover-panel';
import { ModalShell, type ModalShellProps } from '@velmora/ui/modal/modal-shell';
import { useState, type ReactNode } from 'react';
import { nextFrames } from '@velmora/test-kit/next-frames';
import { withMotion } from '@velmora/test-kit/with-motion';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { ToastHost } from './toast-host';
import { createToastStore } from './toast-store';

withMotion();

async function setUp() {
  const store = createToastStore();
  await render(
    <>
      <p>工作區</p>
      <ToastHost store={store} />
    </>,
  );
  // Reads what is drawn, not the store, so a toast that is fading out is still in the list. The
  // text of a toast is its title directly followed by its description, as in "二說明[U+202E]".
  const titles = () =>
    page
      .getByRole('region')
      .getByRole('listitem')
      .elements()
      .map((toast) => toast.textContent);
  return { store, show: store.getState().show, titles };
}

test('toasts are shown in order, and closing one does not change the others', async () => {
  const { store, show, titles } = await setUp();
  show({ title: '一' });
  const dismiss = show({ title: '二', description: '說明\u202E', tone: 'warning' });
  show({ title: '三' });
  await expect.poll(titles).toEqual(['一', '二說明[U+202E]', '三']);
  const edgesOf = (at: number) => page.getByRole('listitem').nth(at).element().getBoundingClientRect();
  // The newest toast ends 16 px above the window's lower edge, which is the padding of the
  // viewport, and 8 px separate it from the one above. Polled, because toasts move while they
  // appear.
  await expect
    .poll(() => [innerHeight - edgesOf(2).bottom, edgesOf(2).top - edgesOf(1).bottom])
    .toEqual([16, 8]);

  dismiss();
  await expect.poll(titles).toEqual(['一', '三']);
  const { messages } = store.getState();
  // Dismissing a toast that is already gone must leave the very same array in the store, so `toBe`
  // compares identity and not content.
  dismiss();
  expect(store.getState().messages).toBe(messages);

  await page.getByRole('button', { name: '關閉' }).first().click();
  await expect.poll(titles).toEqual(['三']);
  show({ title: '四' });
  // Ids go on counting and are not used again: 1 and 2 are closed, so the new toast is 4 next to
  // 3.
  expect(store.getState().messages.map(({ id }) => id)).toEqual([3, 4]);

  // A title of 200 lines scrolls inside its own box, so the toast neither grows past the window's
  // upper edge nor loses its close button.
  show({ title: '第幾行\n'.repeat(200) });
  await expect.element(page.getByRole('button', { name: '關閉' }).nth(2)).toBeInViewport();
  expect((await page.getByRole('listitem').last().findElement()).getBoundingClientRect().top).toBeGreaterThan(
    0,
  );
});

test('a toast closes after six seconds, and a persistent one when its action runs', async () => {
  // Only these are faked. Animation frames stay real, because the host waits for one before it
  // looks for menus.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] });
  try {
    const { store, show } = await setUp();
    const run = vi.fn();
    show({ title: '已儲存' });
    const onDismissed = vi.fn();
    show({ title: '新版已推出', persistent: true, action: { label: '重新整理', run }, onDismissed });
    const action = page.getByRole('button', { name: '重新整理' });
    await expect.element(action).toBeVisible();

    const shown = () => store.getState().messages.map(({ title }) => title);
    // 5900 ms is just under the duration of 6000 ms, and the next step brings the total to 6100
    // ms, just over it.
    vi.advanceTimersByTime(5900);
    expect(shown()).toEqual(['已儲存', '新版已推出']);
    vi.advanceTimersByTime(200);
    expect(shown()).toEqual(['新版已推出']);
    vi.advanceTimersByTime(60_000);
    expect(shown()).toEqual(['新版已推出']);

    await action.click();
    // The toast is still drawn while it fades out.
    await action.click();
    // The toast is closed already, so its × must not report a dismissal either. `onDismissed` is
    // for a person who closes the toast without using its action.
    await page.getByRole('button', { name: '關閉' }).last().click();
    expect(run).toHaveBeenCalledTimes(1);
    expect(onDismissed).not.toHaveBeenCalled();
    expect(shown()).toEqual([]);

    // The last toast closed under the pointer, so no event says that the pointer has left it. The next toast must close
    // after six seconds all the same.
    await expect.poll(() => (vi.advanceTimersByTime(200), action.query())).toBeNull();
    await page.getByText('工作區').hover();
    show({ title: '已送出' });
    await expect.poll(() => (vi.advanceTimersByTime(6100), shown())).toEqual([]);
  } finally {
    vi.useRealTimers();
  }
});

test('a toast that stays can be swiped away to the right, and snaps back from a short way', async () => {
  const { store, show } = await setUp();
  const onDismissed = vi.fn();
  show({ title: '新版已推出', persistent: true, onDismissed });
  const title = page.getByText('新版已推出');
  const text = await title.findElement();
  // Sends the events to the title, from where they bubble to the toast. The distance is in pixels,
  // and a negative one goes to the left.
  const swipe = (distance: number, isReported = true) => {
    const send = (type: string, clientX: number, buttons: number) =>
      text.dispatchEvent(new PointerEvent(type, { bubbles: true, pointerId: 1, clientX, buttons }));
    send('pointerdown', 900, 1);
    if (isReported) send('pointermove', 900 + distance, 1);
    send('pointerup', 900 + distance, 0);
  };
  // 30 px is less than the 50 px that close a toast, and a move to the left counts as 0, so both
  // swipes snap back.
  swipe(30);
  swipe(-80);
  // Without a reported move, this is a drag of the scroll bar in a long message.
  swipe(80, false);
  expect(store.getState().messages).toHaveLength(1);
  swipe(80);
  await expect.element(title).not.toBeInTheDocument();
  expect([store.getState().messages, onDismissed.mock.calls.length]).toEqual([[], 1]);
});

test('somebody who is writing goes on after they have closed a toast, or copied the text that it offers', async () => {
  const { show } = await setUp();
  await render(<input aria-label="名稱" />);
  const box = page.getByRole('textbox', { name: '名稱' });
  await box.click();
  show({ title: '已儲存' });
  await page.getByRole('button', { name: '關閉' }).click();
  await userEvent.keyboard('a');
  // `holdsWords` makes the action button leave the focus where it is. The close button does so for
  // every toast.
  show({ title: '沒有送出', persistent: true, holdsWords: true, action: { label: '複製', run() {} } });
  await page.getByRole('button', { name: '複製' }).click();
  await userEvent.keyboard('b');
  await expect.element(box).toHaveValue('ab');
});

test('a double click on the button of a toast does its act once', async () => {
  const { show } = await setUp();
  const run = vi.fn();
  show({ title: '已刪除', action: { label: '復原', run } });
  const action = page.getByRole('button', { name: '復原' });
  // The first click closes the toast, and the second reaches a button that is still fading out and
  // must do nothing.
  await action.dblClick();
  await expect.element(action).not.toBeInTheDocument();
  expect(run).toHaveBeenCalledTimes(1);
});

test('Escape first closes a toast that has appeared over a question, then the question; a persistent toast stays', async () => {
  const store = createToastStore();
  function Dialog() {
    const [isAsking, setIsAsking] = useState(false);
    const [isOpen, setIsOpen] = useState(true);
    if (!isOpen) return null;
    return (
      <ModalShell title="設定" onClose={() => setIsOpen(false)}>
        <button onClick={() => setIsAsking(true)}>刪除</button>
        <ConfirmDialog
          open={isAsking}
          title="確定？"
          onConfirm={() => {}}
          onCancel={() => setIsAsking(false)}
        />
      </ModalShell>
    );
  }
  await render(
    <>
      <Dialog />
      <ToastHost store={store} />
    </>,
  );
  // Lists the open dialogs in document order, then the titles of the toasts in the store, so one
  // comparison shows which layer an Escape has closed.
  const open = () => [
    ...[...document.querySelectorAll('[role$=dialog]')].map((box) => box.getAttribute('role')),
    ...store.getState().messages.map(({ title }) => title),
  ];
  await page.getByText('刪除').click();
  await expect.poll(open).toEqual(['dialog', 'alertdialog']);
  store.getState().show({ title: '已送出' });
  // The toast only listens to keys some time after it was added to the document.
  await expect.element(page.getByRole('listitem')).toHaveStyle({ opacity: '1' });
  // The question is open, so the toast takes this Escape for itself and both dialogs stay.
  await userEvent.keyboard('{Escape}');
  await expect.poll(open).toEqual(['dialog', 'alertdialog']);
  await expect.element(page.getByRole('listitem')).not.toBeInTheDocument();

  // A persistent toast may contain the only copy of lost text.
  store.getState().show({ title: '標題沒有存起來', persistent: true });
  await expect.element(page.getByRole('listitem').last()).toHaveStyle({ opacity: '1' });
  // The first Escape closes the question and the second the dialog around it, while the persistent
  // toast outlasts both.
  for (const left of [['dialog', '標題沒有存起來'], ['標題沒有存起來']]) {
    await userEvent.keyboard('{Escape}');
    await expect.poll(open).toEqual(left);
  }
  await page.getByRole('button', { name: '關閉' }).last().click();
  await expect.poll(open).toEqual([]);
});

test('toasts make way for a menu that they would cover, until it is closed', async () => {
  const store = createToastStore();
  store.getState().show({ title: '等你同意', persistent: true });
  function SendBox() {
    const [isOpen, setIsOpen] = useState(false);
    // The box carries the anchor that toasts stand on, so its menu opens upwards into the place
    // where the toast is.
    return (
      <div className="fixed right-4 bottom-0" style={{ anchorName: '--under-toasts' }}>
        <PopoverPanel open={isOpen} onOpenChange={setIsOpen} trigger={<button>排程傳送</button>}>
          <button className="h-40 w-60">明天早上</button>
        </PopoverPanel>
      </div>
    );
  }
  await render(
    <>
      <ToastHost store={store} />
      <SendBox />
    </>,
  );
  const toast = page.getByRole('region').getByRole('listitem');
  await expect.element(toast).toHaveStyle({ opacity: '1' });
  // Remembered to check at the end that the toast returns to exactly this place once the menu is
  // closed.
  const { top } = (await toast.findElement()).getBoundingClientRect();
  await page.getByRole('button', { name: '排程傳送' }).click();
  const choice = await page.getByText('明天早上').findElement();
  // Probes the middle of the menu's button every 8 px from top to bottom, so even a toast that
  // covers only a part of it is found.
  const isInReach = () => {
    const { left, right, top: upper, bottom } = choice.getBoundingClientRect();
    for (let y = upper + 4; y < bottom; y += 8)
      if (document.elementFromPoint((left + right) / 2, y) !== choice) return false;
    return true;
  };
  await expect.poll(isInReach).toBe(true);
  await expect.element(toast).toBeInViewport();
  await userEvent.keyboard('{Escape}');
  await expect.poll(() => toast.element().getBoundingClientRect().top).toBe(top);
});

/**
 * Long enough to make each toast high, so that three of them compete with the dialog for space.
 */
const LOST_WORDS = `「備註」沒有儲存：這個欄位不能修改，或是已經停用。你輸入的是：${'很久以前寫的一段話。'.repeat(12)}`;

test.each([
  [1280, 720],
  [800, 600],
])('in a window of %i × %i, no toast covers the buttons that close a dialog', async (width, height) => {
  await page.viewport(width, height);
  const store = createToastStore();
  const action = { label: '複製內容', run() {} };
  const footer = (
    <>
      <button>取消</button>
      <button>儲存</button>
    </>
  );
  const none = () => {};
  const dialogWith = (body: number, more?: Partial<ModalShellProps>) => (
    <ModalShell title="設定" onClose={none} footer={footer} {...more}>
      <div style={{ height: body }} />
    </ModalShell>
  );
  const pageWith = (body: number) => dialogWith(body, { windowScroll: true, widthClass: 'max-w-5xl' });
  // The body heights put the footer at different places: 60 px keeps the dialog small, a third of
  // the window is between, and twice the window's height makes it scroll.
  const dialogs = {
    question: <ConfirmDialog open title="確定？" onConfirm={none} onCancel={none} />,
    low: dialogWith(60),
    middle: dialogWith(height / 3, { widthClass: 'max-w-5xl' }),
    high: dialogWith(2 * height),
    page: pageWith(2 * height),
    'without buttons': dialogWith(2 * height, { footer: undefined }),
  };
  // A button counts as covered if something else is topmost at its centre. Its own icon does not
  // count, hence `contains`.
  const isCovered = (element: Element) => {
    const { left, right, top, bottom } = element.getBoundingClientRect();
    return !element.contains(document.elementFromPoint((left + right) / 2, (top + bottom) / 2));
  };
  const covered = async () => {
    const toasts = page.getByRole('region').getByRole('listitem');
    await expect.element(toasts.last()).toHaveStyle({ opacity: '1' });
    // The newest toast's own button is checked too, because a toast that lies under the dialog
    // would be of no use.
    const copy = await toasts.last().getByRole('button', { name: '複製內容' }).findElement();
    return [...document.querySelectorAll('[role$=dialog] button'), copy]
      .filter(isCovered)
      .map((button) => button.textContent || button.ariaLabel);
  };
  const withToasts = (dialog: ReactNode) => (
    <>
      <ToastHost store={store} />
      {dialog}
    </>
  );
  const screen = await render(withToasts(null));
  for (const [name, dialog] of Object.entries(dialogs)) {
    // The height of a row's dialog grows while its content is loaded.
    if (name === 'page') await screen.rerender(withToasts(pageWith(60)));
    await screen.rerender(withToasts(dialog));
    // Null if nothing around the dialog scrolls; then only the position 0 is tried.
    const layer = document.querySelector('[role$=dialog]')!.closest('.overflow-y-auto');
    // Toasts may appear before and after the dialog was scrolled.
    for (const shownAt of layer ? [0, 0.5, 1] : [0]) {
      layer?.scrollTo(0, shownAt * layer.scrollHeight);
      // The toasts add up: one is shown and checked, then two more join it.
      for (const count of [1, 3]) {
        while (store.getState().messages.length < count)
          store.getState().show({ title: LOST_WORDS, persistent: true, action });
        // The name, position and count stand on both sides only so that a failure says which case
        // it was.
        expect([name, shownAt, count, await covered()]).toEqual([name, shownAt, count, []]);
      }
      // The toasts are already shown here, so this checks that they follow the footer when the
      // dialog is scrolled back.
      layer?.scrollTo(0, 0);
      await nextFrames();
      expect([name, shownAt, await covered()]).toEqual([name, shownAt, []]);
      // The next position must begin without toasts, including those that are still fading out.
      for (const { id } of store.getState().messages) store.getState().dismiss(id);
      await expect.poll(() => page.getByRole('region').getByRole('listitem').elements()).toEqual([]);
    }
    await screen.rerender(withToasts(null));
  }
});
