/*
 * Tests what users see while late code is loading or when it fails, in a shell with one small app.
 * The three cases are a part that shows the failure in its own place, a dialog that reports it
 * only once opened, and a dialog that loads slowly while someone is already typing.
 */
import { ModalShell } from '@velmora/ui/modal/modal-shell';
import { FormApp } from '@velmora/test-kit/apps/form-app';
import { openShell } from '@velmora/test-kit/apps/open-shell';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { watchConsoleErrors } from '@velmora/test-kit/watch-console-errors';
import { useState } from 'react';
import { expect, test, vi } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { lazyPart } from './lazy-part';
import { useLateDialog, useLatePart } from './use-late-part';

const failToLoad = () => Promise.reject(new Error('no such file'));
const button = (name: string) => page.getByRole('button', { name, exact: true });

test('a part that could not be loaded shows a message in its place, and the form next to it still protects its changes', async () => {
  const { expectError } = watchConsoleErrors();
  // Created outside `Board`, because a new component type on each render would make React mount
  // the part again.
  const Missing = lazyPart(failToLoad);
  function Board() {
    const [isOpen, setOpen] = useState(false);
    return (
      <div className="flex">
        <FormApp />
        {isOpen ? <Missing /> : <button onClick={() => setOpen(true)}>打開</button>}
      </div>
    );
  }
  const objections: boolean[] = [];
  // `dispatchEvent` returns false if a listener has called `preventDefault`. The `!` turns that
  // into true, so `[true]` means that the form objected once to the reload.
  const reload = () => void objections.push(!dispatchEvent(new Event('beforeunload', { cancelable: true })));
  await openShell({ at: '/board', apps: { board: Board }, services: { reload } });
  await page.getByRole('textbox').fill('草稿');
  await button('打開').click();

  await expectError('no such file');
  await expect.element(page.getByRole('alert')).toHaveTextContent('沒有載入成功');
  // The draft is still there, so the failed part has not taken the form next to it off the screen.
  await expect.element(page.getByRole('textbox')).toHaveValue('草稿');
  await expectAccessible(page.getByTestId('not-loaded'));
  await button('重新載入').click();
  expect(objections).toEqual([true]);
});

test('if a dialog could not be loaded, that is only reported when it is opened, and it does not stay half open', async () => {
  const { expectError } = watchConsoleErrors();
  function Board() {
    const [isOpen, setOpen] = useState(false);
    // The result is not used, because this code never arrives. What matters is how the hook
    // reports the failure and closes the dialog.
    useLatePart(failToLoad, isOpen, () => setOpen(false));
    return (
      <button aria-expanded={isOpen} onClick={() => setOpen(true)}>
        打開
      </button>
    );
  }
  const reload = vi.fn<() => void>();
  const { services } = await openShell({ at: '/board', apps: { board: Board }, services: { reload } });
  // The load starts while the dialog is still closed, so the error reaches the console before any
  // click. The user has asked for nothing yet, and therefore no toast appears.
  await expectError('no such file');
  expect(services.toasts.getState().messages).toEqual([]);

  // Opening makes the failure visible, with a button to reload. The hook also calls `onClose`, so
  // `isOpen` is false again and the button does not claim to be expanded.
  await button('打開').click();
  await button('重新載入').click();
  expect(reload).toHaveBeenCalledOnce();
  await expect.element(button('打開')).toHaveAttribute('aria-expanded', 'false');
});

test('what is typed while the code of a dialog is loading is in its first text box', async () => {
  // The test holds `resolve`, so the code counts as loading until all the keys have been typed.
  const { promise, resolve } = Promise.withResolvers<object>();
  const load = () => promise;
  function Board() {
    const [isOpen, setOpen] = useState(false);
    const late = useLateDialog(load, isOpen, () => setOpen(false));
    // The hook's result is used only as a sign that the code is there. Even the empty object that
    // the test resolves with is truthy and lets the dialog appear.
    return (
      <main>
        <button onClick={() => setOpen(true)}>新增看板</button>
        {isOpen && late && (
          <ModalShell title="新增看板" onClose={() => setOpen(false)}>
            <input aria-label="名稱" />
          </ModalShell>
        )}
      </main>
    );
  }
  await openShell({ at: '/board', apps: { board: Board } });
  await button('新增看板').click();
  // No text box exists yet, so these keys have to be kept for later. The spaces matter too, since
  // a focused button would take them as presses.
  await userEvent.keyboard('memo at 3');
  resolve({});
  await expect.element(page.getByLabelText('名稱')).toHaveValue('memo at 3');
  await expect.element(page.getByLabelText('名稱')).toHaveFocus();
});
