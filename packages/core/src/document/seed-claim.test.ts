/*
 * Checks how a window claims the right to insert a body written outside the editor, and when a
 * body may be inserted at all. The claim tests run on hand-driven timers, so waiting for a retry
 * takes no real time.
 */
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { expect, test, vi } from 'vitest';
import { claimOutsideBody, seedClaimAnswerOf, seedClaimOf } from './seed-claim';
import { shouldClaimSeed, shouldSeed } from './seed-rules';

const HELD = { claimed: false, marked: true, retry_after: 5 };

/**
 * Each request takes the next answer. Once they run out, `undefined` is read as neither claimed
 * nor marked, which ends the asking.
 */
function claimWith(...answers: unknown[]) {
  const timers = createHandTimers();
  const apply = vi.fn();
  const claim = vi.fn(async () => seedClaimOf(seedClaimAnswerOf(answers.shift())));
  return { timers, apply, claim, ...claimOutsideBody(claim, apply, timers) };
}

test("a window asks again when another window's claim expires, and inserts the body once its claim is accepted", async () => {
  const { timers, apply, claim } = claimWith(HELD, { claimed: true });
  // `retry_after` is 5 seconds, so the second request is due at 5000 ms, one millisecond later.
  await timers.pass(4999);
  expect(apply).not.toHaveBeenCalled();
  await timers.pass(60_000);
  expect(apply).toHaveBeenCalledOnce();
  expect(claim).toHaveBeenCalledTimes(2);
});

test.each([HELD, { claimed: true }])(
  'after the claim was stopped, the response %o has no effect',
  async (answer) => {
    const { timers, apply, claim, stop } = claimWith(answer, { claimed: true });
    // The first request has already been sent, but its answer is not handled yet. HELD must
    // therefore start no timer, and an accepted claim must not call `apply`.
    stop();
    await timers.pass(60_000);
    expect(apply).not.toHaveBeenCalled();
    expect(claim).toHaveBeenCalledOnce();
  },
);

test('an empty copy is not inserted, and a body is not inserted into a log that has content', () => {
  const [empty, filled] = [{ content: [] }, { content: [{ type: 'paragraph' }] }];
  const fresh = { logWasEmpty: true };
  expect(shouldSeed({ ...fresh, content: filled })).toBe(true);
  expect(shouldSeed({ logWasEmpty: false, content: filled })).toBe(false);
  expect(shouldSeed({ ...fresh, content: empty })).toBe(false);
  // The other conditions are met, so only the empty content can cause the refusal.
  expect(shouldClaimSeed({ bodyWrittenOutside: true, mayEdit: true, content: empty })).toBe(false);
});
