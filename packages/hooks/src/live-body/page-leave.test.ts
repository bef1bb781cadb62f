/*
 * Checks how hiding, closing, reshowing and signing out reach the listeners and the unsaved work,
 * and which requests may outlive the page. The page is a pair of bare event targets whose events
 * the tests raise by hand. Answers to requests are also given by hand, so a test decides when a
 * send succeeds or fails.
 */
import { systemTimers } from '@velmora/core/time/timers';
import type { HttpSendOptions } from '@velmora/core/http/http-client';
import { createUnsavedWork, SIGN_OUT_WITH_UNSENT_EDITS } from '@velmora/core/workspace/unsaved-work';
import { handCalls } from '@velmora/test-kit/hand-calls';
import { expect, test } from 'vitest';
import { leaveMayLose, outlivingThePage } from './outliving-the-page';
import { createPageLeave } from './page-leave';

/**
 * Each call gets its own list of unsaved work instead of the default one of the page, so what one
 * test holds cannot affect another.
 */
function watchedPage(isGivenUp?: () => boolean) {
  const document = Object.assign(new EventTarget(), {
    visibilityState: 'visible' as DocumentVisibilityState,
  });
  const page = Object.assign(new EventTarget(), { document });
  const unsavedWork = createUnsavedWork();
  const leave = createPageLeave(isGivenUp, unsavedWork);
  return {
    leave,
    unsavedWork,
    stop: leave.watch(page),
    raise: (type: string) => page.dispatchEvent(new Event(type, { cancelable: true })),
    // The state has to change before the event, because the watcher reads `visibilityState` while
    // it handles the event.
    show(state: DocumentVisibilityState) {
      document.visibilityState = state;
      document.dispatchEvent(new Event('visibilitychange'));
    },
  };
}

test('listeners are told whether the page is hidden or closed, and it is no longer leaving when it is shown again', () => {
  const { leave, raise, show, stop } = watchedPage();
  const told: [isClosing: boolean, isLeaving: boolean][] = [];
  leave.onLeave((isClosing) => told.push([isClosing, leave.isLeaving()]));
  show('hidden');
  show('visible');
  expect(leave.isLeaving()).toBe(false);
  raise('pagehide');
  raise('pageshow');
  stop();
  // Stopping has removed the event listeners, so this event neither sets `isLeaving` nor adds a
  // third entry to `told`.
  raise('pagehide');
  expect(leave.isLeaving()).toBe(false);
  expect(told).toEqual([
    [false, true],
    [true, true],
  ]);
});

test('a sign-out waits for what the listeners send, and asks only if that has failed', async () => {
  const { leave, unsavedWork } = watchedPage();
  const send = handCalls<[isClosing: boolean], void>();
  const asked: string[] = [];
  let isUnsent = true;
  leave.askBeforeLeavingIf(() => isUnsent);
  // `isUnsent` is cleared only when the send succeeds. After a failure it stays true, and the
  // sign-out has to ask.
  leave.onLeave((isClosing) => send(isClosing).then(() => (isUnsent = false)));
  // `push` returns the new length, which is at least 1, so the answer is false: the person
  // declines to leave whenever asked.
  const signOut = () =>
    unsavedWork.mayLeave('sign-out', { ask: async (question) => asked.push(question) === 0 });

  const failing = signOut();
  await send.at(-1).fail();
  expect([await failing, asked]).toEqual([false, [SIGN_OUT_WITH_UNSENT_EDITS]]);
  const saving = signOut();
  await send.at(-1).answer();
  // The number of questions is still 1, so the second sign-out did not ask. The listener got
  // false, because a sign-out does not close the page.
  expect([await saving, asked.length, send.at(-1).args]).toEqual([true, 1, [false]]);
});

test('the page can ask before it is closed, but not after a sign-out', () => {
  let isSignedOut = false;
  const { leave, unsavedWork } = watchedPage(() => isSignedOut);
  leave.askBeforeLeavingIf(() => false);
  expect(unsavedWork.isLostBy('close')).toBe(false);
  leave.askBeforeLeavingIf(() => true);
  // The first hold still returns false, so one hold that returns true is enough.
  expect(unsavedWork.isLostBy('close')).toBe(true);
  isSignedOut = true;
  expect(unsavedWork.isLostBy('close')).toBe(false);
});

test("requests only survive the closing of the page up to the browser's limit", async () => {
  const send = handCalls<[string, HttpSendOptions?], Response>();
  let isLeaving = false;
  const http = outlivingThePage({ send, json: send, timers: systemTimers }, () => isLeaving);
  const outlives = (json: string) => {
    void http.send('/', { method: 'POST', json });
    return send.at(-1).args[1]?.keepalive === true;
  };

  expect(outlives('a')).toBe(false);
  isLeaving = true;
  // A Chinese character has three bytes.
  expect(outlives('字'.repeat(25_000))).toBe(false);
  // The limit counts bytes, not characters: 25,000 characters of three bytes make 75,000 and are
  // refused, while 40,000 bytes fit. A second 40,000 would make 80,000 in flight together, so that
  // request goes out without `keepalive`.
  expect(outlives('a'.repeat(40_000))).toBe(true);
  expect(outlives('a'.repeat(40_000))).toBe(false);
  // Answers the first of the two large requests, the one with `keepalive`. Its 40,000 bytes no
  // longer count, so the next request fits again.
  await send.at(-2).answer(new Response());
  expect(outlives('a'.repeat(40_000))).toBe(true);
});

test.each([
  [0, true, false],
  [100, false, false],
  [100, true, true],
  [100_000, false, true],
])(
  'closing with %i unsent bytes, which are being sent again: %s, may lose them: %s',
  (bytes, sendingAgain, loses) => {
    // Without unsent bytes nothing can be lost. 100 bytes fit into a last request unless they are
    // already being sent again, and 100,000 are too many in either case.
    expect(leaveMayLose({ bytes, sendingAgain })).toBe(loses);
  },
);
