/*
 * Checks that signing out runs its steps in order, carries on after a failure and reports whether
 * the site's session ended. The fake steps write their names to `ran`, so the list shows both the
 * order and what was left out. A step mocked to fail or hang writes nothing.
 */
import { expect, test, vi } from 'vitest';
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { endClientSignIn } from './end-client-sign-in';

function client() {
  const ran: string[] = [];
  const step = (name: string) => vi.fn(async () => void ran.push(name));
  // Time moves only when a test says so, which makes the limit of 5000 testable without waiting.
  const timers = createHandTimers();
  return {
    ran,
    timers,
    tokens: {
      beginSignOut: vi.fn(() => void ran.push('begin')),
      revoke: step('revoke'),
      clear: step('clear'),
    },
    reset: { runListeners: step('device'), forgetMark: step('mark') },
    push: { unregister: step('push') },
    siteSession: { end: step('session') },
    navigate: vi.fn((path: string) => void ran.push(path)),
    timeoutMs: 5000,
  };
}

test('a step that fails or hangs does not block the others', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const signOut = client();
  signOut.push.unregister.mockRejectedValueOnce(new Error('no push'));
  // This promise never settles, so only the time limit can end the step.
  signOut.tokens.revoke.mockReturnValueOnce(new Promise(() => {}));
  // Awaiting here would block the test, because the hanging revoke ends only after the timers are
  // moved on.
  const ended = endClientSignIn(signOut);
  await signOut.timers.pass(5000);
  expect(await ended).toBe('signed-out');
  // `push` and `revoke` are missing because their mocks replaced the recording, while all later
  // steps still ran.
  expect(signOut.ran).toEqual(['begin', 'device', 'clear', 'mark', 'session', '/']);
  expect(warn.mock.calls.map(([words]) => words)).toEqual([
    '[sign-out] the push unregister failed:',
    '[sign-out] the sign-in revoke failed:',
  ]);
  warn.mockRestore();
});

test("the sign-out is incomplete if the site's own session has not ended", async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const signOut = client();
  signOut.siteSession.end.mockRejectedValueOnce(new TypeError('Failed to fetch'));
  expect(await endClientSignIn(signOut)).toBe('incomplete');
  // Neither `session` nor `/` appears: without the end of the site's session, the client does not
  // navigate away.
  expect(signOut.ran).toEqual(['begin', 'push', 'device', 'revoke', 'clear', 'mark']);
  expect(warn).toHaveBeenCalledWith('[sign-out] the site logout failed:', expect.any(TypeError));
  warn.mockRestore();
});
