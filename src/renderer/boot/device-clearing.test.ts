/*
 * Checks the clearing of the device and the ways a sign-in ends: by a sign-out, by its loss and by
 * a refused renewal. The fakes append words to the shared `log`, so the order of the words shows
 * what ran and what was awaited. `log` is emptied before each test, but `memory` is not, so a test
 * that leaves a clearing unfinished must also finish it.
 */
import type { TokenSet } from '@velmora/core/sign-in/token-source';
import { pageUnsavedWork } from '@velmora/core/web/leave/page-unsaved-work';
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { afterEach, beforeEach, expect, onTestFinished, test, vi, type MockInstance } from 'vitest';
import { createDesktopDeviceClearing, type DeviceClearingParts } from './device-clearing';
import { desktopSignOut } from './desktop-sign-out';
import { endOnTheLoginScreen } from './end-on-the-login-screen';
import { endWhenRefused } from './end-when-refused';

let log: string[];
let consoleError: MockInstance<typeof console.error>;

beforeEach(() => {
  log = [];
  consoleError = vi.spyOn(console, 'error').mockImplementation(() => {});
});
afterEach(() => consoleError.mockRestore());

/**
 * Logs only after a timer has fired. Code that did not await such a step would let later words
 * overtake it, and the order in `log` would show that.
 */
const later = (name: string) => async () => {
  await new Promise((resolve) => setTimeout(resolve));
  log.push(name);
};
const goTo = (address: string) => void log.push(`to ${address}`);
const deviceClearing = { begin: () => log.push('work ended'), clear: later('cleared') };
const wordsAreCopied = later('copied');

/**
 * Outlives the single clearing objects, as the local storage outlives the program, so a second
 * object can find the note that the first one left.
 */
const memory = new Map<string, string>();
const localMemory = {
  read: (key: string) => memory.get(key) ?? null,
  write: (key: string, value: string) => void memory.set(key, value),
  forget: (key: string) => void memory.delete(key),
};

function loggingParts(): DeviceClearingParts {
  return {
    localMemory,
    closeOtherWindows: later('windows'),
    stopForgettingEnvironments: () => log.push('environments'),
    stopBackgroundCommands: later('commands'),
    stopScreenRecordings: later('recordings'),
    clearBuiltInBrowser: later('browser'),
    startUpCopy: { clear: later('start-up') },
    chatConfigCopy: { clear: later('config') },
    thisComputerCopy: { clear: later('computer') },
    clearLocalWorkspaceStore: later('database'),
    // Fails on purpose, and adds no word to `log`. The steps after it must still run.
    clearKeptPictures: () => Promise.reject(new Error('full')),
    clearTaskbarCount: later('count'),
    clearImageEditorDraft: () => log.push('draft'),
    clearKeptRowFilters: () => log.push('filters'),
    clearKeptAnswers: () => log.push('answers'),
    forgetUnsentEdits: () => log.push('edits'),
    clearPendingChildBlocks: later('links'),
    deleteDatabases: later('files'),
  };
}

test('the other windows close first, the steps run one after the other, and a failed step stops none', async () => {
  await createDesktopDeviceClearing(loggingParts()).clear();

  // Between `database` and `count` the failed Kept Pictures step leaves no word; it shows up only
  // in the console error below.
  expect(log.join(' ')).toBe(
    'windows environments commands recordings browser edits start-up config computer database count draft filters answers links files',
  );
  expect(consoleError.mock.calls).toEqual([
    ['[sign-in] the store of Kept Pictures was not cleared:', new Error('full')],
  ]);
});

test('a step that never ends delays the others only for a limited time', async () => {
  const timers = createHandTimers();
  // The promise logs `stuck` as soon as the step starts and then never settles, so only the time
  // limit can end the wait.
  const parts = { ...loggingParts(), clearBuiltInBrowser: () => new Promise(() => log.push('stuck')) };
  const clearing = createDesktopDeviceClearing(parts, timers).clear();
  await expect.poll(() => log).toContain('stuck');
  // This is exactly the limit of one step. Time may pass only after `stuck` was seen, because the
  // limit of that step does not run before it starts.
  await timers.pass(15_000);
  await expect.poll(() => log).toContain('database');
  await clearing;
  // The browser step comes before Kept Pictures, which fails here too, so its error is the first.
  expect(consoleError.mock.calls[0]![0]).toBe("[sign-in] the Built-in Browser's data was not cleared:");
});

test('if the program was closed during a clearing, that is finished at the next start, and only then', async () => {
  // With real timers, the clearing would go on in 15 seconds, during the test of another file.
  const parts = { ...loggingParts(), clearBuiltInBrowser: () => new Promise(() => {}) };
  // Not awaited, because it never ends: nobody moves its hand timers, so the limit does not pass
  // either. The note in `memory` stays, as if the program had been closed.
  void createDesktopDeviceClearing(parts, createHandTimers()).clear();
  // The recordings are the last step before the stuck one, so nothing more is logged by this
  // clearing after the list is emptied.
  await expect.poll(() => log).toContain('recordings');
  log = [];
  const nextStart = createDesktopDeviceClearing(loggingParts());
  await nextStart.finish();
  expect(log).toContain('database');
  log = [];
  // The first `finish` removed the note at its end, so this one finds nothing to do.
  await nextStart.finish();
  expect(log).toEqual([]);
});

test('what the agent left running stops at once, and not only after the person has copied their text', async () => {
  createDesktopDeviceClearing(loggingParts()).begin();
  // `begin` starts both steps without waiting for either, so the words are sorted before they are
  // compared.
  await expect.poll(() => log.toSorted()).toEqual(['commands', 'recordings']);
  log = [];
  // `begin` also wrote the note, which is why a new object runs the whole clearing here.
  await createDesktopDeviceClearing(loggingParts()).finish();
  expect(log).toContain('database');
});

test('a sign-out deletes the sign-in before the long clearing, and does not wait for the site', async () => {
  const tokens = {
    beginSignOut: () => log.push('begun'),
    // Never settles, so a sign-out that waited for the site would hang until the test timed out.
    revoke: () => new Promise<void>(() => {}),
    clear: later('forgotten'),
  };
  const answerTheAgent = later('answered');
  expect(await desktopSignOut({ tokens, deviceClearing, answerTheAgent, goTo })).toBe('signed-out');
  // `forgotten` has to stand before `work ended` and `cleared`: if the window is closed during the
  // clearing, the sign-in is already gone.
  expect(log).toEqual(['begun', 'answered', 'forgotten', 'work ended', 'cleared', 'to /ai-agent']);
});

test('the end of a sign-in clears the device once, unless a sign-out is doing it', async () => {
  // The end of a sign-in turns off the page's question about unsaved text for good, because the page is then replaced.
  // The tests of other files run in the same process, and would miss that question.
  const allowClosing = vi.spyOn(pageUnsavedWork, 'allowClosing').mockReturnValue(() => {});
  onTestFinished(() => allowClosing.mockRestore());
  const listeners = new Set<(set: TokenSet | null) => void>();
  // Goes through a copy, because the listener removes itself from the set while it is being
  // called.
  const lose = () => [...listeners].forEach((listener) => listener(null));
  let signingOut = true;
  const tokens = {
    subscribe(listener: (set: TokenSet | null) => void) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
    signOutHasBegun: () => signingOut,
  };
  endOnTheLoginScreen({ tokens, deviceClearing, wordsAreCopied, goTo });
  // This loss falls within a sign-out and must be ignored, but the listener has to stay. The
  // second loss starts the ending and unsubscribes, so the third reaches nobody.
  lose();
  signingOut = false;
  lose();
  lose();
  await expect.poll(() => log).toEqual(['work ended', 'copied', 'cleared', 'to /ai-agent']);
});

test('the sign-in is only deleted if the site refused to renew it', async () => {
  const first = { refreshToken: 'a' } as TokenSet;
  const renewed = { refreshToken: 'b' } as TokenSet;
  let held: TokenSet | null = first;
  let renew = async (): Promise<string | null> => 'token';
  const tokens = endWhenRefused({
    current: () => held,
    ensure: () => renew(),
    clear: later('forgotten'),
  } as unknown as Parameters<typeof endWhenRefused>[0]);

  expect(await tokens.ensure()).toBe('token');
  // The renewal returns null, but another sign-in has taken the place of the first meanwhile. The
  // objects differ, so the new one must not be deleted.
  renew = async () => {
    held = renewed;
    return null;
  };
  await tokens.ensure();
  expect(log).toEqual([]);

  // Now the same object is held before and after the renewal, so null means that this very sign-in
  // was refused, and it is deleted.
  renew = async () => null;
  expect(await tokens.ensure({ refusedToken: 'old' })).toBeNull();
  expect(log).toEqual(['forgotten']);
});
