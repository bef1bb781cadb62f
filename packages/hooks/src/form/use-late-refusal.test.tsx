/*
 * Checks when a refusal reaches `tell`, with one form store that outlives three mounts of the
 * hook. The steps build on each other, because an unmount during a request leaves a subscription
 * that the next mount has to end.
 */
import { expect, test } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { createStore } from 'zustand/vanilla';
import { AppLeavingContext } from '../shared/app-leaving-context';
import { useLateRefusal } from './use-late-refusal';

test('a refusal is reported only while the form that would show it is not mounted, or in an app that the person leaves', async () => {
  const form = createStore(() => ({ sending: true, refusal: '' }));
  const told: string[] = [];
  let isLeaving = false;
  const mount = () =>
    renderHook(
      () =>
        useLateRefusal({
          form,
          isSending: ({ sending }) => sending,
          refusalOf: ({ refusal }) => refusal,
          nameOf: () => '書目.csv',
          tell: (words) => told.push(words),
        }),
      { wrapper: ({ children }) => <AppLeavingContext value={isLeaving}>{children}</AppLeavingContext> },
    );
  const refuse = () => form.setState({ sending: false, refusal: '檔案太大' });

  await (await mount()).unmount();
  // Ends the wait that the first unmount began, so `told` stays empty.
  const second = await mount();
  refuse();
  expect(told).toEqual([]);

  form.setState({ sending: true, refusal: '' });
  await second.unmount();
  refuse();
  expect(told).toEqual([expect.stringMatching(/書目\.csv.*檔案太大/)]);

  form.setState({ sending: true, refusal: '' });
  const third = await mount();
  isLeaving = true;
  // The changed context value runs the effect's cleanup, which starts a wait although the hook
  // stays mounted. The new effect returns early and does not end it.
  await third.rerender();
  refuse();
  expect(told).toHaveLength(2);
});
