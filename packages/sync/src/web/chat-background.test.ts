/*
 * Runs the chat background against fake parts that write their names into one log, so that the
 * tests can compare which steps ran, how often and in which order. `backgroundWith` sets how many
 * times a step fails, and its `state` lets a test begin a sign-out or fill the disk midway. Pauses
 * between tries use hand timers that a test moves forward, while `settle` and the polls wait in
 * real time for the promises in between.
 */
import type { ChatConfig, ChatInit } from '@velmora/core/conversation/chat-config';
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { afterEach, expect, test, vi } from 'vitest';
import type { LocalChatReader } from '../local-chat-store/local-chat-reader';
import { LocalStorageFailed, type LocalWorkspaceStore } from '../local-workspace-store/local-workspace-store';
import { createChatBackground, NO_PAGE_SYNC } from './chat-background';

afterEach(() => vi.restoreAllMocks());

const settle = () => new Promise((resolve) => setTimeout(resolve, 0));

/** A chat background that records its steps, each of which fails as often as the test sets. */
function backgroundWith(failures: Partial<Record<'config' | 'connect' | 'alerts', number>> = {}) {
  const timers = createHandTimers();
  const log: string[] = [];
  const state = { signOutHasBegun: false, duringConfig: () => {}, storageFails: false };
  const step = async (name: string) => {
    // Logged before the wait and the possible failure, so the log lists the steps that were begun,
    // including failed ones. With `{ config: 2 }` the first two configs throw and the third
    // succeeds.
    log.push(name);
    await settle();
    const left = failures[name as keyof typeof failures] ?? 0;
    if (left === 0) return;
    failures[name as keyof typeof failures] = left - 1;
    throw new Error(`${name} failed`);
  };
  const background = createChatBackground({
    signIn: { start: () => step('sign-in'), signOutHasBegun: () => state.signOutHasBegun },
    keepPushOnEachSignIn: () => step('push'),
    registerPushNow() {},
    async loadConfig(init) {
      await step('config');
      // Runs when the config has been read but not yet returned, which is the moment at which a
      // test can let a sign-out begin.
      state.duringConfig();
      return { currentUserId: 'lin', powersyncUrl: 'here', ...init } as ChatConfig;
    },
    localChatStore: () => ({ openLocal: () => step('open') }) as unknown as LocalChatReader,
    documentStore: () => NO_PAGE_SYNC,
    workspaceStore: () =>
      ({
        async openFor(person: string) {
          await step(`open for ${person}`);
          if (state.storageFails) throw new LocalStorageFailed(new Error('full'));
        },
        // A connect for anyone else, or before the person is known, gets a different name, so the
        // exact comparisons of the log would fail.
        connect: (person: string) => step(person === 'lin' ? 'connect' : `connect ${person}`),
      }) as unknown as LocalWorkspaceStore,
    startAlerts: () => step('alerts'),
    timers,
  });
  return { background, log, state, timers };
}

test('overlapping starts read one config, delete the rows of others, connect once and then watch messages', async () => {
  const { background, log } = backgroundWith();
  const [one, two] = await Promise.all([background.start(), background.loadForApp({ initMessage: '你好' })]);
  expect(one).toMatchObject({ currentUserId: 'lin' });
  expect(two).toMatchObject({ currentUserId: 'lin', initMessage: '你好' });
  await expect.poll(() => log).toContain('alerts');
  // The connect that succeeded is kept, so this call adds no second entry to the log.
  await background.connect();
  expect(log).toEqual(['sign-in', 'push', 'config', 'open for lin', 'open', 'connect', 'alerts']);
});

test('an app that is drawn before the database is open shares the start, and gets nothing after a sign-out', async () => {
  const { background, log, state } = backgroundWith();
  expect(await background.loadAheadOfDatabase({ initMessage: '你好' })).toMatchObject({
    initMessage: '你好',
  });
  // The config is handed out as soon as it is read, while the deletion of other people's rows is
  // still running, and `open` only follows that.
  expect(log).not.toContain('open');
  await expect.poll(() => log).toContain('alerts');
  expect(log).toEqual(['sign-in', 'push', 'config', 'open for lin', 'open', 'connect', 'alerts']);

  state.signOutHasBegun = true;
  expect(await background.loadAheadOfDatabase()).toBeNull();
});

test('a config that was requested early is not requested again, unless that request failed', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  for (const config of [0, 1]) {
    const { background, log } = backgroundWith({ config });
    background.readConfigAhead();
    await settle();
    expect(await background.loadForApp()).toMatchObject({ currentUserId: 'lin' });
    // With no failure the start uses the early request, which makes one. With one failure the
    // start takes the rejected request and stops, and the app then reads the config itself, which
    // makes two.
    expect(log.filter((step) => step === 'config')).toHaveLength(1 + config);
  }
});

test('Agents from the copy on the device are read again as soon as the site can be reached', async () => {
  const { background } = backgroundWith();
  for (const isFromDevice of [false, true]) {
    await background.loadConfig({ isFromDevice } as ChatInit);
    expect(background.knownAgents().readAt === 0).toBe(isFromDevice);
  }
});

test('a start that failed begins again, and an app meanwhile reads the config by itself', async () => {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  const { background, log } = backgroundWith({ config: 1 });
  expect(await background.loadForApp({ initMessage: '你好' })).toMatchObject({ initMessage: '你好' });
  expect(warn).toHaveBeenCalledWith('[workspace] chat background start stopped:', expect.any(Error));
  // The second `config` and both opens come from the app's own load, since the start stopped at
  // the first `config`.
  expect(log).toEqual(['sign-in', 'push', 'config', 'config', 'open for lin', 'open']);

  log.length = 0;
  expect(await background.start()).not.toBeNull();
  // There is no `push` this time, because that step had succeeded before the first start failed
  // and is not repeated.
  expect(log.slice(0, 2)).toEqual(['sign-in', 'config']);
});

test('the start of the shell is repeated with growing pauses until it works, but not after a sign-out', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const { background, log, timers } = backgroundWith({ config: 2 });
  const tries = () => log.filter((step) => step === 'config').length;
  const started = background.startUntilItWorks();
  for (const [done, pause] of [
    [1, 1000],
    [2, 2000],
  ] as const) {
    await expect.poll(tries).toBe(done);
    // The try fails only after its log entry, and the pause is set after that. Without this wait,
    // the hand timers would move on before there is a pause to end.
    await settle();
    await timers.pass(pause - 1);
    expect(tries()).toBe(done);
    await timers.pass(1);
  }
  expect(await started).toMatchObject({ currentUserId: 'lin' });
  await expect.poll(() => log).toContain('alerts');

  const leaving = backgroundWith({ config: 9 });
  const ended = leaving.background.startUntilItWorks();
  await expect.poll(() => leaving.log).toContain('config');
  await settle();
  leaving.state.signOutHasBegun = true;
  // Ends the pending pause. The loop then sees the sign-out and resolves to null without a second
  // try.
  await leaving.timers.pass(60_000);
  expect(await ended).toBeNull();
  expect(leaving.log.filter((step) => step === 'config')).toHaveLength(1);
});

test('a failed connect or start of the alerts is tried again by the next app, and a successful one is not repeated', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const { background, log } = backgroundWith({ connect: 1, alerts: 1 });
  await background.start();
  await expect.poll(() => log).toContain('connect');
  await settle();
  expect(log).not.toContain('alerts');

  // The first app connects successfully but its alerts fail, the second starts the alerts again,
  // and the third finds both done, so the count stays at 2.
  for (const alerts of [1, 2, 2]) {
    await background.loadForApp();
    await expect.poll(() => log.filter((name) => name === 'alerts')).toHaveLength(alerts);
    // Lets the failed run end. Otherwise the next app would join it instead of beginning a new
    // one.
    await settle();
  }
  expect(log.filter((name) => name === 'connect')).toHaveLength(2);
});

test('as soon as a sign-out begins, no app gets a config and no store is opened', async () => {
  vi.spyOn(console, 'warn').mockImplementation(() => {});
  const { background, log, state } = backgroundWith();
  state.duringConfig = () => (state.signOutHasBegun = true);
  expect(await background.start()).toBeNull();
  expect(await background.loadForApp()).toBeNull();
  expect(log.filter((name) => name.startsWith('open'))).toEqual([]);

  // Here the start had already succeeded, so this shows that even a kept config is withheld after
  // a sign-out.
  const signedIn = backgroundWith();
  await signedIn.background.start();
  signedIn.state.signOutHasBegun = true;
  expect(await signedIn.background.loadForApp()).toBeNull();
  await expect(background.connect()).rejects.toThrow('The sign-in has ended.');
  expect(log).not.toContain('connect');
});

test('while the disk is full the chats wait, and open when there is space', async () => {
  const { background, log, state, timers } = backgroundWith();
  state.storageFails = true;
  const opening = background.loadForApp();
  const tries = () => log.filter((step) => step === 'open for lin').length;
  await expect.poll(tries).toBe(1);
  await settle();
  await timers.pass(1000);
  await expect.poll(tries).toBe(2);
  // The fake reads `storageFails` only after its step, so the second try must fail before the flag
  // changes. The pauses are then 1000 and 2000 ms, and the third try succeeds.
  await settle();
  state.storageFails = false;
  await timers.pass(2000);
  expect(await opening).toMatchObject({ currentUserId: 'lin' });
  expect(tries()).toBe(3);
});
