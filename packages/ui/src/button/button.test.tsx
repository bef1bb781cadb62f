/*
 * Checks in a real browser how the buttons behave when pressed: what submits a form, what a
 * disabled link or a blocked button ignores, and what a dialog or a caller's ref receives. Each
 * test renders its own elements, and two of them rerender the same element to compare its off and
 * on states.
 */
import { AlertDialog } from 'radix-ui';
import { createRef } from 'react';
import { expect, test, vi } from 'vitest';
import { userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { Button } from './button';
import { CreateRoundButton } from './create-round-button';
import { Icon } from './icon';
import { IconButton } from './icon-button';

test('a button submits its form only if its type says so', async () => {
  const submitted = vi.fn((event: React.FormEvent) => event.preventDefault());
  const screen = await render(
    <form onSubmit={submitted}>
      <Button>加入</Button>
      <IconButton label="移除" />
      <Button type="submit">儲存</Button>
    </form>,
  );
  // In HTML a button without a `type` submits its form. Both components set `type="button"` by
  // default, so these two presses must leave `submitted` uncalled.
  await screen.getByText('加入').click();
  await screen.getByLabelText('移除').click();
  expect(submitted).not.toHaveBeenCalled();
  await screen.getByText('儲存').click();
  expect(submitted).toHaveBeenCalledOnce();
});

test('a button that a dialog uses for cancelling closes the dialog, and passes on its ref', async () => {
  const clicked = vi.fn();
  const ref = createRef<HTMLButtonElement>();
  const screen = await render(
    <AlertDialog.Root defaultOpen>
      <AlertDialog.Content>
        <AlertDialog.Title>刪除？</AlertDialog.Title>
        <AlertDialog.Description>刪了就找不回來。</AlertDialog.Description>
        <AlertDialog.Cancel asChild>
          <Button ref={ref} variant="quiet" onClick={clicked}>
            取消
          </Button>
        </AlertDialog.Cancel>
      </AlertDialog.Content>
    </AlertDialog.Root>,
  );
  // With `asChild` the dialog passes its own props to `Button`, which must hand them on to the
  // real element along with the ref. Otherwise the press would not close the dialog.
  expect(ref.current?.textContent).toBe('取消');
  await screen.getByText('取消').click();
  expect(clicked).toHaveBeenCalledOnce();
  await expect.element(screen.getByText('刪除？')).not.toBeInTheDocument();
});

test('a link that looks like a button opens its address, and does nothing while disabled', async () => {
  const link = (disabled: boolean) => (
    <Button asChild disabled={disabled} variant="outline">
      <a href="#next">下一步</a>
    </Button>
  );
  const screen = await render(link(true));
  const element = screen.getByText('下一步');
  expect((await element.findElement()).tagName).toBe('A');
  // `force` skips the wait for an enabled element, which would not end while the link has
  // `aria-disabled`. The click then reaches the handler that prevents the navigation.
  await element.click({ force: true });
  expect(location.hash).toBe('');
  await screen.rerender(link(false));
  await element.click();
  expect(location.hash).toBe('#next');
});

test('a round button with a reason says why it does nothing, and works once the reason is gone', async () => {
  const clicked = vi.fn();
  const button = (blockedBy: string | null) => (
    <CreateRoundButton label="新增文檔" blockedBy={blockedBy} onClick={clicked} aria-describedby="other" />
  );
  const screen = await render(button('目前離線'));
  const element = screen.getByRole('button', { name: '新增文檔' });
  await expect.element(element).toHaveAccessibleDescription('目前離線');
  await element.click({ force: true });
  // The blocked button has `aria-disabled` and not `disabled`, so it can keep the focus and
  // receive keys. Enter and the space would both press it if its `onClick` were still set.
  await userEvent.keyboard('{Enter} ');
  expect(clicked).not.toHaveBeenCalled();

  await screen.rerender(button(null));
  // The component sets this attribute after the caller's props, so "other" is replaced by the
  // reason's id, and by nothing once there is no reason.
  await expect.element(element).not.toHaveAttribute('aria-describedby');
  await element.click();
  expect(clicked).toHaveBeenCalledOnce();
});

// Ordinary objects inherit a property called `constructor`, which makes it a stricter example of
// an unknown name than a random word.
test('an unknown icon is shown as an empty box', async () => {
  const screen = await render(
    <>
      <Icon name="constructor" data-test="none" />
      <Icon name="plus" data-test="plus" />
    </>,
  );
  expect(screen.container.querySelector('[data-test=none]')?.childElementCount).toBe(0);
  expect(screen.container.querySelector('[data-test=plus] svg')).not.toBeNull();
});
