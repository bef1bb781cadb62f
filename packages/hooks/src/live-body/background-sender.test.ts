/*
 * Runs the sender on timers moved by hand, against a simulated site whose status can be changed
 * between steps. `tries` records the text and the second of a request, so one list shows both
 * order and pauses. The site starts with 503, which the sender repeats until a test changes
 * `world`.
 */
import { HttpError } from '@velmora/core/http/http-client';
import { createUnsavedWork } from '@velmora/core/workspace/unsaved-work';
import { handCalls } from '@velmora/test-kit/hand-calls';
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { watchConsoleErrors } from '@velmora/test-kit/watch-console-errors';
import { expect, test } from 'vitest';
import { createBackgroundSender } from './background-sender';

function openSender() {
  const unsavedWork = createUnsavedWork();
  const timers = createHandTimers(0);
  const world = { status: 503, isSignedOut: false };
  const sender = createBackgroundSender({ unsavedWork, timers, signOutHasBegun: () => world.isSignedOut });
  const tries: string[] = [];
  const sendLater = (text: string, replaceable = false) =>
    sender.sendLater({
      queueName: 'body',
      text,
      replaceable,
      async send() {
        tries.push(`${text}@${timers.now() / 1000}`);
        if (world.status !== 200) throw new HttpError(world.status, 'no');
      },
    });
  const holdsUnload = () => unsavedWork.isLostBy('close');
  return { unsavedWork, timers, world, sender, tries, sendLater, holdsUnload };
}

test('requests are sent in order with doubling pauses, and the window asks before it closes until all have arrived', async () => {
  const { timers, world, sender, tries, sendLater, holdsUnload } = openSender();
  sendLater('words');
  sendLater('old copy', true);
  sendLater('copy', true);
  // After pauses of 1, 2 and 4 s, the tries fall at 0, 1, 3 and 7 s. The next is due at 15 s, so
  // both texts are still unsent.
  await timers.pass(14_000);
  expect([holdsUnload(), sender.textsOf('body')]).toEqual([true, ['words', 'copy']]);

  world.status = 200;
  await timers.pass(60_000);
  // `copy` follows `words` in the same second, because only a failure causes a pause.
  expect(tries).toEqual(['words@0', 'words@1', 'words@3', 'words@7', 'words@15', 'copy@15']);
  expect(holdsUnload()).toBe(false);
});

test('a sign-out waits for a request under way, but not for the next try of one that has failed', async () => {
  const { unsavedWork, timers, sender, sendLater } = openSender();
  const asked: string[] = [];
  // `push` returns the new length, which is never 0, so the question is always answered with no. A
  // true result therefore means that nothing was asked.
  const signOut = () =>
    unsavedWork.mayLeave('sign-out', { ask: async (question) => asked.push(question) === 0 });
  const send = handCalls<[], void>();
  sender.sendLater({ queueName: 'title', send });
  const saving = signOut();
  await timers.pass(0);
  await send.at(-1).answer();
  expect([await saving, asked]).toEqual([true, []]);

  // This request fails with 503. The timers stand still from here, so the test would hang if the
  // sign-out waited for the next try.
  sendLater('words');
  expect(await signOut()).toBe(false);
  expect(asked).toHaveLength(1);
});

test('whoever waits for the requests does not wait for a pause after a failure', async () => {
  const { timers, world, sender, tries, sendLater } = openSender();
  sendLater('words');
  await timers.pass(7000);
  await sender.whenTried('body');
  expect(sender.textsOf('body')).toEqual(['words']);
  world.status = 200;
  await sender.whenTried('body');
  expect(sender.textsOf('body')).toEqual([]);
  // Three tries fall at 7 s: one by the timer, and one for each `whenTried`, which ends the pause
  // at once.
  expect(tries.slice(-2)).toEqual(['words@7', 'words@7']);
});

test('a value that was replaced by a newer one is not sent, and a refusal ends the retries', async () => {
  const { expectError } = watchConsoleErrors();
  const { timers, world, sender, tries, sendLater, holdsUnload } = openSender();
  sendLater('words');
  sendLater('copy', true);
  await sender.supersede('body');
  // `words` has already failed with 503, because `send` reads the status as soon as it is called.
  // The 403 therefore answers the try at 1 s.
  world.status = 403;
  await timers.pass(60_000);
  expect([tries, holdsUnload()]).toEqual([['words@0', 'words@1'], false]);
  await expectError('refused');
});

test.each(['a sign-out', 'clearing the device'])('%s discards all unsent requests', async (cause) => {
  const { unsavedWork, timers, world, tries, sendLater, holdsUnload } = openSender();
  sendLater('words');
  await timers.pass(0);
  if (cause === 'a sign-out') world.isSignedOut = true;
  else unsavedWork.forgetUnsent();
  // Joins the queue that is pausing after the first failure. When the pause ends at 1 s, the loop
  // checks for a sign-out before it sends, and stops.
  sendLater('more');
  expect(holdsUnload()).toBe(false);
  await timers.pass(60_000);
  expect(tries).toEqual(['words@0']);
});
