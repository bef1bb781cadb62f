/*
 * Drives real trouble and toast stores together. The toast ids are part of what is compared, so a
 * message that was removed and shown again would be noticed.
 */
import { createToastStore } from '@velmora/shell/frame/toast/toast-store';
import { createDeviceTroubles } from '@velmora/sync/local-workspace-store/device-troubles';
import { expect, test } from 'vitest';
import { tellOfDeviceTroubles } from './tell-of-device-troubles';

test('each problem is reported once, and its message stays until the problem is over', () => {
  const troubles = createDeviceTroubles();
  const toasts = createToastStore();
  tellOfDeviceTroubles(troubles, toasts);
  const said = () => toasts.getState().messages.map(({ id, title }) => `${id} ${title}`);
  expect(said()).toEqual([]);

  troubles.setState({ storageFailedAt: 1 });
  troubles.setState({ storageFailedAt: 2, clockIsFastBy: 719_000 });
  // 719,000 ms and 721,000 ms both round to 12 minutes. The description is therefore the same, and
  // toast 2 is kept.
  troubles.setState({ clockIsFastBy: 721_000 });
  expect(said()).toEqual(['1 這台電腦存不下新資料', '2 這台電腦的時鐘不準']);
  expect(toasts.getState().messages[1]!.description).toContain('快了大約 12 分鐘');

  troubles.setState({ clockIsFastBy: null });
  expect(said()).toEqual(['1 這台電腦存不下新資料']);
  troubles.setState({ storageFailedAt: null });
  expect(said()).toEqual([]);
});
