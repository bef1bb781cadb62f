/*
 * Tests which screen `bootDesktop` chooses, with memory in place of the token source, the site,
 * the stored copy and the connection. The variables below are that memory: tests change them
 * between boots, and `boot` reads them at the time of use. A copy stored by one boot is therefore
 * there for the next one in the same test. Time moves only through `timers.pass`, so waits of many
 * seconds take no real time.
 */
import { HttpError } from '@velmora/core/http/http-client';
import type { TokenSet } from '@velmora/core/sign-in/token-source';
import { ownerCopyOver, type StoredCopy } from '@velmora/core/web/owner-copy/owner-copy';
import type { StartUpData } from '@velmora/core/web/start-up/start-up-data';
import { createHandTimers, type HandTimers } from '@velmora/test-kit/hand-timers';
import { beforeEach, expect, test } from 'vitest';
import { bootDesktop } from './boot-desktop';

const START_UP = {
  currentUser: { id: 'lin', name: '林怡君', isSuperAdmin: false },
  capabilities: [],
  projects: [],
  currentProjectId: null,
  broadcast: { key: '', wsHost: '', wsPort: 1, forceTLS: false, authEndpoint: '/' },
  emailVerified: true,
};

let signIn: TokenSet | null;
let kept: StoredCopy | null;
let online: boolean;
let skipped: string[];
let asked: number;
let timers: HandTimers;

// Renews everything the tests change, or a copy or a lost connection would carry over into the
// next test.
beforeEach(() => {
  signIn = { accessToken: 'a', refreshToken: 'r', expiresAt: 0, ownerId: 'lin' };
  kept = null;
  online = true;
  skipped = [];
  asked = 0;
  timers = createHandTimers();
});

/**
 * `answer` runs once per request, so it can return data, return a promise that settles later, or
 * throw to act as a failing site.
 */
const boot = (answer: () => unknown) =>
  bootDesktop({
    tokens: { current: () => signIn },
    http: {
      json: async <Answer>() => {
        asked += 1;
        return answer() as Answer;
      },
    },
    startUpCopy: ownerCopyOver<StartUpData>({
      name: 'boot test',
      read: async () => kept,
      // Only the innermost function stores the copy, after both earlier steps have been called.
      beginPut: () => async () => async (stored) => void (kept = stored),
      delete: async () => {},
    }),
    connectivity: {
      isOnline: () => online,
      subscribe: () => () => {},
      // Going offline here lets a test see through `online` whether the failure was reported.
      async siteFailed() {
        online = false;
        return false;
      },
    },
    timers,
    localMemory: { read: (key) => (skipped.includes(key) ? '1' : null) },
  });

const kindOf = async (answer: object) => (await boot(() => ({ ...START_UP, ...answer }))).kind;
const fail = (error: Error) => () => {
  throw error;
};
const NOBODY_ANSWERS = fail(new TypeError('Failed to fetch'));

test('if nobody is signed in, the Login Screen appears and no request is sent', async () => {
  signIn = null;
  expect([await boot(() => START_UP), asked]).toEqual([{ kind: 'login' }, 0]);
});

test('the steps that a person still has to take are shown in a fixed order', async () => {
  const needsBoth = { emailVerified: false, phoneVerificationRequired: true, belongsToAProject: false };
  expect(await kindOf(needsBoth)).toBe('verify-email');
  expect(await kindOf({ ...needsBoth, emailVerified: true })).toBe('verify-phone');
  expect(await kindOf({ belongsToAProject: false })).toBe('choose-a-project');
  expect(await kindOf({})).toBe('shell');
  skipped = ['choose-a-project-skipped:lin'];
  expect(await kindOf({ belongsToAProject: false })).toBe('shell');
});

test('without the site, the stored copy opens the shell, but only for the same person', async () => {
  // Leaves a copy of a person without a project. The next boots still give `shell`, because the
  // choice of a project is offered only on fresh data.
  await kindOf({ belongsToAProject: false });
  expect((await boot(NOBODY_ANSWERS)).kind).toBe('shell');
  online = false;
  expect((await boot(() => START_UP)).kind).toBe('shell');
  signIn = { ...signIn!, ownerId: 'chen' };
  expect((await boot(() => START_UP)).kind).toBe('needs-connection');
});

test('a person who has just been verified is not asked again, although the site is slow', async () => {
  expect(await kindOf({ emailVerified: false })).toBe('verify-email');
  // The answer comes after the limit of ten seconds. The copy from the first boot still says that
  // the email is unverified, so it is ignored and the boot goes on waiting for the same request.
  const slow = boot(() => new Promise((resolve) => void timers.after(15_000, () => resolve(START_UP))));
  await timers.pass(15_000);
  expect((await slow).kind).toBe('shell');
});

test('a site that has not responded after ten seconds counts as unreachable', async () => {
  await kindOf({});
  const outcome = boot(() => new Promise(() => {}));
  await timers.pass(10_000);
  expect([(await outcome).kind, online]).toEqual(['shell', false]);
});

test('without a stored copy, the start waits for the site, however slow it is or however long it is away', async () => {
  // At 10 seconds there is no copy to open, so the request is kept until it answers at 25.
  // `online` stays true because the site is not reported as failed.
  const slow = boot(() => new Promise((resolve) => void timers.after(25_000, () => resolve(START_UP))));
  await timers.pass(25_000);
  expect([(await slow).kind, online]).toEqual(['shell', true]);

  // The first part has left a copy, which would open the shell at once.
  kept = null;
  let answer: () => unknown = fail(new HttpError(503, ''));
  // Calls `answer` through a function, so the later assignment reaches the boot that is already
  // retrying.
  const away = boot(() => answer());
  await timers.pass(60_000);
  answer = () => START_UP;
  await timers.pass(60_000);
  expect((await away).kind).toBe('shell');

  kept = null;
  // A boot that begins offline does not wait for the site, unlike the one above.
  online = false;
  expect((await boot(() => START_UP)).kind).toBe('needs-connection');
});

test('a refused build, a refused sign-in and an error of the site are distinguished', async () => {
  expect((await boot(fail(new HttpError(426, '')))).kind).toBe('update-required');
  const phoneOwed = new HttpError(403, '', { code: 'phone_verification_required' });
  expect((await boot(fail(phoneOwed))).kind).toBe('verify-phone');
  await expect(boot(fail(new HttpError(500, 'Server Error')))).rejects.toThrow('Server Error');
  // The sign-in disappears during the request. `bootDesktop` looks at the tokens again after the
  // failure, and that, not the status 401, leads to `login`.
  const forgets = () => {
    signIn = null;
    throw new HttpError(401, '');
  };
  expect((await boot(forgets)).kind).toBe('login');
});
