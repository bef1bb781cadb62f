/*
 * Runs the button in a small app that swaps it for a text once the connection is back. The first
 * test controls the connection by hand through a fake service, taking it through a failed check
 * and then a successful one. The second renders the same app with no shell around it.
 */
import { openShell } from '@velmora/test-kit/apps/open-shell';
import { expect, test, vi } from 'vitest';
import { render } from 'vitest-browser-react';
import { useWorkspaceConnectivity } from './use-workspace-connectivity';
import { ReconnectButton } from './reconnect-button';

function App() {
  const { connectivity, online } = useWorkspaceConnectivity();
  return <main>{online ? '可以編輯' : connectivity && <ReconnectButton connectivity={connectivity} />}</main>;
}

test('the button checks the connection, says if there is none, and disappears once it is back', async () => {
  const listeners = new Set<(online: boolean) => void>();
  let isOnline = false;
  // Set anew by each call of `recheck`, so it settles the latest check. Call it only after a press
  // has started one.
  let answer!: (online: boolean) => void;
  const recheck = vi.fn(() => new Promise<boolean>((resolve) => (answer = resolve)));
  const { screen } = await openShell({
    at: '/document',
    apps: { document: App },
    services: {
      connectivity: {
        isOnline: () => isOnline,
        subscribe(listener) {
          listeners.add(listener);
          return () => void listeners.delete(listener);
        },
        recheck,
      },
    },
  });
  const button = screen.getByRole('button', { name: '重新連線' });
  await button.click();
  await expect.element(button).toBeDisabled();
  // A click straight on the element does not wait for it to become enabled, as a locator's click
  // would. The disabled button ignores it, which the call count below proves.
  ((await button.findElement()) as HTMLElement).click();
  answer(false);
  await expect.element(screen.getByText('仍然沒有網路連線').first()).toBeVisible();
  expect(recheck).toHaveBeenCalledOnce();

  await button.click();
  // Changed before the listeners are told, so that one that asks `isOnline` in response gets the
  // new state.
  isOnline = true;
  for (const listener of listeners) listener(true);
  answer(true);
  await expect.element(screen.getByText('可以編輯')).toBeVisible();
  await expect.element(button).not.toBeInTheDocument();
});

test('outside a shell an app counts as online', async () => {
  const screen = await render(<App />);
  await expect.element(screen.getByText('可以編輯')).toBeVisible();
});
