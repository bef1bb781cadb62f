/*
 * Tests the list of unsaved work through `open`, which replaces the timers, the connection and the
 * confirmation with ones that a test controls. The tests hold small pieces of work, then leave or
 * drop text, and compare the recorded questions or texts, so that one too many also fails.
 */
import { handCalls } from '@velmora/test-kit/hand-calls';
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { expect, test } from 'vitest';
import { createUnsavedWork, SIGN_OUT_WITH_UNSENT_EDITS, unsentEdits, type Leave } from './unsaved-work';

function open(answer = false) {
  const timers = createHandTimers();
  const line = { isOnline: true };
  const unsavedWork = createUnsavedWork(timers, () => line.isOnline);
  const asked: string[] = [];
  // `push` returns the new length, which is at least 1, so the comparison holds and the result is
  // `answer`.
  const askToConfirm = { ask: async (question: string) => asked.push(question) > 0 && answer };
  return {
    ...unsavedWork,
    timers,
    line,
    asked,
    mayLeave: (leave: Leave) => unsavedWork.mayLeave(leave, askToConfirm),
  };
}

test('if nothing would be lost, the person leaves at once, and otherwise a single question is asked', async () => {
  const { hold, mayLeave, asked } = open();
  hold({ questionBefore: (leave) => (typeof leave === 'object' && leave.to === '/own' ? null : '表單？') });
  const releaseDialog = hold({ questionBefore: () => null });
  expect(mayLeave({ to: '/own' })).toBe(true);
  expect(await mayLeave({ to: '/board' })).toBe(false);

  // The newest work with a question comes first, so this one hides that of the form until it is
  // released.
  const releaseNewer = hold({ questionBefore: () => '對話框？' });
  releaseDialog();
  expect(await mayLeave({ to: '/own' })).toBe(false);
  releaseNewer();
  expect(await mayLeave('sign-out')).toBe(false);
  expect(asked).toEqual(['表單？', '對話框？', '表單？']);
});

test('work that can be saved is saved first, and a sign-out waits for it, but not for ever', async () => {
  const { hold, mayLeave, asked, isLostBy, timers, line } = open();
  const stores: (() => void)[] = [];
  let isStored = false;
  hold({
    ...unsentEdits(() => !isStored),
    store: () => new Promise<void>((resolve) => stores.push(resolve)),
  });
  // `unsentEdits` has a question only for a sign-out or closing, so this move needs no waiting.
  expect(mayLeave({ to: '/board' })).toBe(true);
  expect(isLostBy('close')).toBe(true);

  // The edit still counts as unsent when `mayLeave` first checks. It must be marked as stored
  // before the promise resolves, because the second check follows that.
  const signOut = mayLeave('sign-out');
  isStored = true;
  stores.at(-1)!();
  expect(await signOut).toBe(true);
  expect(asked).toEqual([]);

  // Nobody resolves this save, so the wait ends by the timer: after 5000 ms online, and after 1000
  // ms offline below.
  isStored = false;
  const late = mayLeave('sign-out');
  await timers.pass(5000);
  expect([await late, asked]).toEqual([false, [SIGN_OUT_WITH_UNSENT_EDITS]]);

  line.isOnline = false;
  const offline = mayLeave('sign-out');
  await timers.pass(1000);
  expect([await offline, asked.length]).toEqual([false, 2]);
});

test('a sign-out asks about the text of a save that is refused while it waits', async () => {
  const { hold, untilSaved, mayLeave, asked } = open();
  let isUnsaved = false;
  hold({ questionBefore: () => (isUnsaved ? '表單？' : null) });
  const send = handCalls<[], void>();
  // Like every form, this one hears of the refusal a moment after the list does.
  void untilSaved(send()).catch(() => (isUnsaved = true));
  // The refusal removes the request from the list before the form sets `isUnsaved`. Only the
  // rejected result of the save still leads to a question.
  const signOut = mayLeave('sign-out');
  void send.at(0).fail();
  expect([await signOut, asked]).toEqual([false, [SIGN_OUT_WITH_UNSENT_EDITS]]);
});

test("after a sign-out the page closes without a question, and nothing is sent under the next person's name", () => {
  const { hold, isLostBy, allowClosing, forgetUnsent } = open();
  const told: string[] = [];
  hold({ questionBefore: () => '表單？' });
  hold({ ...unsentEdits(() => true), forget: () => told.push('forgotten') });
  // Each allowance has its own symbol, so ending the first one twice does not end the second.
  const [first, second] = [allowClosing(), allowClosing()];
  first();
  first();
  expect(isLostBy('close')).toBe(false);
  second();
  expect(isLostBy('close')).toBe(true);

  // Work with `forget` leaves the list at the first call, so it is told once. The form has none
  // and stays.
  forgetUnsent();
  forgetUnsent();
  expect([told, isLostBy('close')]).toEqual([['forgotten'], true]);
});

test('text in a form that disappears is offered for copying, unless the person has agreed to lose it', async () => {
  const { hold, mayLeave, offerLostText, onLostWords, allowClosing } = open(true);
  const offered: string[] = [];
  onLostWords((words) => offered.push(words));
  hold({ questionBefore: () => '表單？' });
  offerLostText('同事刪掉了');
  offerLostText('');
  expect(await mayLeave({ to: '/board' })).toBe(true);
  offerLostText('說好不要了');
  // Holding new work ends the earlier agreement, so the next text is offered again.
  hold({ questionBefore: () => null });
  offerLostText('下一張表單');

  expect(await mayLeave('sign-out')).toBe(true);
  // Ending the allowance also withdraws the agreement to the sign-out.
  const signOutFailed = allowClosing();
  signOutFailed();
  offerLostText('登出沒有成功');
  expect(offered).toEqual(['同事刪掉了', '下一張表單', '登出沒有成功']);
});
