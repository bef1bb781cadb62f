/*
 * Runs the update offer against a real toast store and a fake bridge. The fake keeps the listener
 * in `tell`, so the test can announce builds, and counts restarts instead of making one.
 */
import { createToastStore } from '@velmora/shell/frame/toast/toast-store';
import { expect, test } from 'vitest';
import type { ReadyUpdate } from '../../shared/ready-update';
import { offerTheReadyUpdate } from './offer-the-ready-update';

test('one toast offers the newest ready build, until the shell is closed', async () => {
  let tell = (_update: ReadyUpdate | null) => {};
  let restarts = 0;
  const toasts = createToastStore();
  const stop = offerTheReadyUpdate(
    {
      readyUpdate: async () => null,
      onReady(listener) {
        tell = listener;
        return () => (tell = () => {});
      },
      async restartNow() {
        restarts += 1;
      },
    },
    toasts,
  );
  // Lets the null answer of `readyUpdate` settle first: it must show no toast.
  await Promise.resolve();
  expect(toasts.getState().messages).toEqual([]);

  tell({ version: '1.0.0', way: 'prepared' });
  // Null withdraws the offer for 1.0.0.
  tell(null);
  expect(toasts.getState().messages).toEqual([]);

  tell({ version: '1.0.1', way: 'prepared' });
  tell({ version: '1.0.2', way: 'prepared' });
  const { messages } = toasts.getState();
  expect(messages).toMatchObject([{ persistent: true, action: { label: '立即重新啟動' } }]);
  messages[0]!.action!.run();
  expect(restarts).toBe(1);

  // Stopping swaps `tell` for an empty function, so 1.0.3 changes nothing, and the toast already
  // shown stays.
  stop();
  tell({ version: '1.0.3', way: 'prepared' });
  expect(toasts.getState().messages).toEqual(messages);
});
