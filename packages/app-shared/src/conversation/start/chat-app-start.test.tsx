/*
 * Drives `ChatAppStart` through its steps by hand: each loader it gets returns a promise that
 * stays open until the test resolves or rejects it. The list of started calls then shows both what
 * is on the screen between two steps and which steps were never reached. Because the component is
 * drawn in `StrictMode`, which runs effects twice in development, the exact lists of steps also
 * prove that mounting starts only one read. One test draws `ChatConfigLoading` alone, with a
 * device trouble set directly in its store.
 */
import { chatConfigOf } from '@velmora/core/conversation/chat-config';
import { PageServicesContext } from '@velmora/hooks/page/page-services-context';
import type { LocalChatReader } from '@velmora/sync/local-chat-store/local-chat-reader';
import { createDeviceTroubles } from '@velmora/sync/local-workspace-store/device-troubles';
import type { PageServices } from '@velmora/sync/web/create-page-services';
import { expectAccessible } from '@velmora/test-kit/expect-accessible';
import { watchConsoleErrors } from '@velmora/test-kit/watch-console-errors';
import { StrictMode } from 'react';
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { ChatAppStart } from './chat-app-start';
import { ChatConfigLoading } from './chat-config-screens';

const config = chatConfigOf({ currentUserName: '林' }, {}, null);

/**
 * Calls are numbered in the order in which the component makes them, not by kind. After a failed
 * read, for example, `calls[1]` is the second read and `calls[2]` the opening of the store, while
 * without a failure `calls[1]` is already the opening.
 */
async function drawStart() {
  const calls: { step: string; resolve(value: unknown): void; reject(error: Error): void }[] = [];
  // The outer function only names the step. The inner one is the loader, so a step enters `calls`
  // when the component calls it and not when the props are built.
  const held =
    <Value,>(step: string) =>
    () =>
      new Promise<Value>((resolve, reject) => calls.push({ step, resolve: resolve as never, reject }));
  const screen = await render(
    <StrictMode>
      <main className="h-screen bg-surface-3">
        <ChatAppStart
          readConfig={held('read')}
          openLocalChatStore={held<LocalChatReader>('open')}
          connectLocalChatStore={held('connect')}
          readFailedLog="read failed:"
          connectFailedLog="connect failed:"
        >
          {({ currentUserName }, store) => `${currentUserName} ${store ? 'with' : 'without'} a store`}
        </ChatAppStart>
      </main>
    </StrictMode>,
  );
  // The match is exact, so a longer text that merely contains the words does not pass.
  const shows = (words: string) => expect.element(screen.getByText(words, { exact: true })).toBeVisible();
  return { screen, calls, shows, steps: () => calls.map(({ step }) => step), ...watchConsoleErrors() };
}

test('a failed read can be repeated; the app is shown before its store opens, and stays if the connection fails', async () => {
  const { screen, calls, shows, steps, expectError } = await drawStart();
  await shows('載入中...');
  calls[0]!.reject(new Error('offline'));
  await shows('無法連線');
  await expectError('read failed:');
  await expectAccessible();

  await screen.getByRole('button', { name: '重試' }).click();
  await shows('載入中...');
  calls[1]!.resolve(config);
  await shows('林 without a store');
  // The component only hands the store on to its children, so an object with the one method
  // `powerSync` is enough here.
  calls[2]!.resolve({ powerSync: () => null });
  await shows('林 with a store');
  calls[3]!.reject(new Error('offline'));
  await expectError('connect failed:');
  expect(steps()).toEqual(['read', 'read', 'open', 'connect']);

  // The attribute is set on the body, outside the component's own elements, so only the effect's
  // cleanup can take it away again.
  expect(document.body).toHaveAttribute('data-conversation-route');
  await screen.unmount();
  expect(document.body).not.toHaveAttribute('data-conversation-route');
});

test('a store that cannot be opened is not connected', async () => {
  const { calls, shows, steps } = await drawStart();
  calls[0]!.resolve(config);
  await shows('林 without a store');
  // The rejection is turned into null, and `start` returns before it connects. The app stays on
  // the screen without a store.
  calls[1]!.reject(new Error('locked'));
  await shows('林 without a store');
  expect(steps()).toEqual(['read', 'open']);
});

test('a full disk is not reported as a lost connection', async () => {
  const deviceTroubles = createDeviceTroubles();
  // The loading screen reads nothing but `deviceTroubles` from the page services, so the rest is
  // left out and the type is cast.
  const screen = await render(
    <PageServicesContext value={{ deviceTroubles } as PageServices}>
      <ChatConfigLoading />
    </PageServicesContext>,
  );
  await expect.element(screen.getByRole('status')).toHaveTextContent('載入中...');
  deviceTroubles.setState({ storageFailedAt: 1 });
  await expect.element(screen.getByRole('status')).toHaveTextContent('這台電腦的儲存空間打不開');
});

test('nothing opens during a sign-out', async () => {
  const { calls, shows, steps } = await drawStart();
  // A null config ends `start` before any state is set, so the loading screen remains and no store
  // is opened.
  calls[0]!.resolve(null);
  await shows('載入中...');
  expect(steps()).toEqual(['read']);
});
