/*
 * Shows takeover notifications through the browser environment while `watchNotifications` records
 * them, then presses one to check the click.
 */
import { watchNotifications } from '@velmora/test-kit/watch-notifications';
import { expect, test, vi } from 'vitest';
import { browserNotificationEnvironment } from './notification-environment';
import { createTakeoverNotifications } from './takeover-notifications';

test('each request to take over the browser is announced once, and a click brings the window to the front', () => {
  const shown = watchNotifications();
  const bringToFront = vi.fn<() => void>();
  const permission = { getState: () => ({ permissionGranted: true }) };
  const { show } = createTakeoverNotifications(browserNotificationEnvironment(bringToFront), permission);
  for (const messageId of ['m1', 'm1', 'm2'])
    show({ conversationId: 'A', messageId, words: `請登入 ${messageId}` });

  // Three calls leave two entries, because the second `m1` is dropped. The length of the array is
  // compared too, so an extra notification would fail here.
  expect(shown).toMatchObject([{ body: '請登入 m1', tag: 'conversation-A' }, { body: '請登入 m2' }]);
  shown[0]!.press();
  expect(bringToFront).toHaveBeenCalledOnce();
});
