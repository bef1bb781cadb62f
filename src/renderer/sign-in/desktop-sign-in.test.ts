/*
 * Tests the sign-in from the inside out: the stored text, the trip through the browser, and the
 * state behind the Login Screen. Each part gets small fakes for what lies below it, so no browser,
 * vault or site is needed.
 */
import { SignInNotStored, type TokenSet } from '@velmora/core/sign-in/token-source';
import { afterEach, beforeEach, expect, test, vi, type MockInstance } from 'vitest';
import type { SignInAnswer } from '../../shared/sign-in-answer';
import { createLoginSession, SIGN_IN_MESSAGES } from './login-session';
import { signInThroughTheBrowser, type SignInOutcome } from './sign-in-through-the-browser';
import { createVaultTokenStore } from './vault-token-store';

const RETURN_ADDRESS = 'http://127.0.0.1:4711/oauthredirect';
let consoleError: MockInstance<typeof console.error>;
beforeEach(() => {
  // Failed sign-ins are logged on purpose. The spy keeps them out of the test output and lets a
  // test count them.
  consoleError = vi.spyOn(console, 'error').mockImplementation(() => {});
});
afterEach(() => consoleError.mockRestore());

test('the vault stores one complete sign-in, or none', async () => {
  // Stands for the vault's content, so the test can both damage it and see whether it was cleared.
  let text: string | null = null;
  const store = createVaultTokenStore({
    read: async () => text,
    write: async (written) => void (text = written),
    clear: async () => void (text = null),
  });
  const set: TokenSet = { accessToken: 'a', refreshToken: 'r', expiresAt: 5, ownerId: 'lin' };
  await store.write(set);
  expect(await store.read()).toEqual(set);

  // Cut-off JSON, valid JSON that is no token set, and a set with an empty refresh token. Each
  // must read as signed out and also be removed from the vault.
  for (const broken of ['{"accessToken":', 'null', JSON.stringify({ ...set, refreshToken: '' })]) {
    text = broken;
    expect({ read: await store.read(), text }).toEqual({ read: null, text: null });
  }
});

test('the possible results of a sign-in through the browser, and the requests that it sends', async () => {
  // Records the arguments of every code exchange, to show which answers get that far.
  const traded: unknown[][] = [];
  const run = (answerTo: (address: URL) => SignInAnswer, finish: () => Promise<string | null>) =>
    signInThroughTheBrowser({
      siteAddress: 'https://site.example',
      signIn: {
        openReturnAddress: async () => RETURN_ADDRESS,
        open: async (address) => answerTo(new URL(address)),
      },
      tokens: {
        finishSignIn(...grant) {
          traded.push(grant);
          return finish();
        },
      },
    });
  // Builds the browser's answer from the `state` in the address that was opened, because each
  // sign-in has to get its own state back.
  const back = (query: (state: string) => string) => (address: URL) =>
    ({ kind: 'returned', query: query(address.searchParams.get('state')!) }) as const;
  const token = async () => 'token';

  expect(await run(() => ({ kind: 'cancelled' }), token)).toBe('cancelled');
  expect(await run(() => ({ kind: 'timed-out' }), token)).toBe('timed-out');
  expect(await run(() => ({ kind: 'refused' }), token)).toBe('failed');
  expect(
    await run(
      back(() => 'code=c&state=forged'),
      token,
    ),
  ).toBe('failed');
  expect(
    await run(
      back((state) => `error=access_denied&state=${state}`),
      token,
    ),
  ).toBe('failed');
  // None of the five answers above may reach the exchange, not even the one with a code, since its
  // state was forged.
  expect(traded).toEqual([]);

  const returned = back((state) => `code=c&state=${state}`);
  expect(await run(returned, token)).toBe('signed-in');
  // The exchange repeats the same return address that the sign-in was opened with. The middle
  // value is the verifier, which differs each time.
  expect(traded).toEqual([['c', expect.any(String), RETURN_ADDRESS]]);
  expect(await run(returned, async () => null)).toBe('failed');
  expect(await run(returned, () => Promise.reject(new SyntaxError('no JSON')))).toBe('failed');
  expect(await run(returned, () => Promise.reject(new SignInNotStored()))).toBe('not-kept');
  // Only the two rejections are logged. A null token also counts as failed, but nothing was
  // thrown.
  expect(consoleError).toHaveBeenCalledTimes(2);
});

test('the Login Screen waits for one sign-in at a time and shows the result of the last one', async () => {
  // Holds the resolver of each started sign-in, so the test decides when and how it ends.
  const endings: ((outcome: SignInOutcome) => void)[] = [];
  let signedIn = 0;
  const session = createLoginSession({
    signIn: () => new Promise((resolve) => endings.push(resolve)),
    cancel: async () => endings.at(-1)!('cancelled'),
    signedIn() {
      signedIn += 1;
    },
  });
  const state = () => {
    const { waiting, message } = session.getState();
    return { waiting, message };
  };

  const first = session.getState().signIn();
  // Returns at once because the first is still waiting, so `endings` keeps a length of 1.
  await session.getState().signIn();
  expect([endings.length, state()]).toEqual([1, { waiting: true, message: null }]);
  session.getState().cancel();
  await first;
  expect(state()).toEqual({ waiting: false, message: SIGN_IN_MESSAGES.cancelled });

  const second = session.getState().signIn();
  // The message about the cancelled attempt disappears when the next one starts, not when it ends.
  expect(state().message).toBeNull();
  endings.at(-1)!('signed-in');
  await second;
  expect([signedIn, state()]).toEqual([1, { waiting: false, message: null }]);
});
