/*
 * Runs the request taker against a fake site, main process, channel and page, and compares the
 * order of what it did. `start` builds these around one taker, and `steps` records each take,
 * cancel, stop and accepted answer. A request stays in the runner until the test calls `finish`,
 * so a test can place a sign-out, a closed page or a lost connection at an exact moment in its
 * life. Certain ids make the fake site fail or cause an event in the middle of a take. Time moves
 * only through `timers`.
 */
import { HttpError } from '@velmora/core/http/http-client';
import { createListeners } from '@velmora/core/async/listeners';
import type { ConversationWork } from '@velmora/core/platform/platform-interfaces';
import type { RequestAnswer } from '@velmora/core/platform/signed-request';
import { SUBSCRIBED_EVENT } from '@velmora/core/web/collab/collab-socket';
import { createFakeDesktopBridge } from '@velmora/test-kit/fake-desktop-bridge';
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { expect, onTestFinished, test, vi } from 'vitest';
import type { Companion } from './companion';
import { createKeptAnswers } from './kept-answers';
import { requestTakerCompanion } from './request-taker';

const DONE: RequestAnswer = { outcome: 'done', result: {} };
/**
 * `setImmediate` runs after the promise callbacks that are already queued, so chains of settled
 * promises have finished by then.
 */
const settle = () => new Promise((resolve) => setImmediate(resolve));

/** The site always lists every id in `waiting`, so only the taker can prevent that one is taken twice. */
async function start(
  waiting: string[],
  socketOpens: Promise<unknown> = Promise.resolve(),
  storage = new Map<string, string>(),
) {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  onTestFinished(() => warn.mockRestore());
  const steps: string[] = [];
  // Holds the function that ends each request. Entries are not removed, so the keys list
  // everything the runner was ever given, in order.
  const running = new Map<string, (answer: RequestAnswer | null) => void>();
  const bridge = createFakeDesktopBridge();
  const reported = createListeners();
  const workStops = createListeners<[ConversationWork]>();
  const signOuts = createListeners();
  const page = new EventTarget();
  const timers = createHandTimers();
  /** The site's response to each of the next answers: a status, or "lost" for none. */
  const refusals: (number | 'lost')[] = [];

  // The value is the event that a handler listens to, or null if it listens to all. The map is
  // empty once the taker has let go of the channel.
  const handlers = new Map<(body: unknown, event: string) => void, string | null>();
  const channel = {
    listen: (event: string, handler: () => void) => (handlers.set(handler, event), channel),
    stopListening: (_: string, handler: () => void) => (handlers.delete(handler), channel),
    listenToAll: (handler: () => void) => (handlers.set(handler, null), channel),
    stopListeningToAll: (handler: () => void) => (handlers.delete(handler), channel),
  };
  const socket = { ready: () => socketOpens.then(() => ({ join: () => channel })) };

  let isSignedIn = true;
  const stop = requestTakerCompanion({
    isSignedIn: () => isSignedIn,
    computer: bridge.desktop.computer,
    programWindows: bridge.desktop.programWindows,
    report: { onReported: reported.on },
    label: 'Test',
    timers,
    page,
    kept: createKeptAnswers(
      {
        // The map comes from the caller, so a second `start` with the same one acts as the next
        // page in the same browser.
        read: (key) => storage.get(key) ?? null,
        write: (key, value) => void storage.set(key, value),
        keys: () => [...storage.keys()],
        forget: (key) => void storage.delete(key),
      },
      () => 'lin',
    ),
    calls: {
      // Returns the array itself, so a test announces a request by pushing its id.
      waiting: async () => waiting,
      // The signed request is simply the id again, which is why `running` can be looked up by id.
      async take(_, id) {
        steps.push(`take ${id}`);
        if (id === 'broken') throw new Error('The site failed.');
        if (id === 'during the sign-out') isSignedIn = false;
        if (id === 'before the sign-out') signOuts.tell();
        if (id === 'during a stop') workStops.tell({ conversationId: 'stopped' });
        return id === 'withdrawn' ? null : id;
      },
      // A refused or lost answer throws before the step is recorded, so `steps` shows only what
      // the site accepted. The answer to `slow` is recorded but never settles, so the taker still
      // counts that request as unfinished.
      async answer(_, id, { outcome }, options) {
        const refusal = refusals.shift();
        if (refusal === 'lost') throw new TypeError('Failed to fetch');
        if (refusal) throw new HttpError(refusal, 'The site refused.');
        steps.push(`${options?.keepalive ? 'last ' : ''}answer ${id} ${outcome}`);
        if (id === 'slow') await new Promise(() => {});
      },
    },
    onWorkStopped: workStops.on,
    beforeSignOut: signOuts.on,
    runner: {
      carryOut: (signed) => new Promise((resolve) => running.set(signed, resolve)),
      cancel: async (id) => void steps.push(`cancel ${id}`),
      stopWork: async ({ conversationId }) =>
        void steps.push(`stop ${conversationId} after ${[...running.keys()].join()}`),
    },
  })({ socket, startUp: { currentUser: { id: 'lin' } } } as unknown as Parameters<Companion>[0]);
  onTestFinished(stop);
  // Lets the first read of the waiting requests and the opening of the socket finish before the
  // test goes on.
  await settle();

  return {
    steps,
    running,
    timers,
    refusals,
    stop,
    handlers,
    // Does not settle, unlike the helpers below, so a test can see what the page sent within the
    // event itself.
    leave: () => page.dispatchEvent(new Event('pagehide')),
    signOut: signOuts.tell,
    report: () => (reported.tell(), settle()),
    finish: (id: string, answer: RequestAnswer | null) => (running.get(id)!(answer), settle()),
    setLastUsed: (isLastUsed: boolean) => (
      bridge.tell('programWindows', 'onLastUsedChange', isLastUsed),
      settle()
    ),
    async broadcast(event: string, body: unknown) {
      // Events with this prefix reach only handlers registered under that exact name, not those
      // that listen to all.
      const isProtocols = event.startsWith('pusher:');
      for (const [handler, name] of handlers)
        if (name === event || (name === null && !isProtocols)) handler(body, event);
      await settle();
    },
  };
}

test('takes each request once, runs them at the same time, and only sends an answer if there is one', async () => {
  const taker = await start(['broken', 'withdrawn', 'forged', 'good']);
  // The site lists the same four ids again here, and once more when the window is used again
  // below. A second take of any of them would show up in `steps`.
  await taker.report();
  expect([...taker.running.keys()]).toEqual(['forged', 'good']);
  await taker.finish('good', DONE);
  await taker.finish('forged', null);
  await taker.setLastUsed(false);
  await taker.setLastUsed(true);
  expect(taker.steps).toEqual([
    'take broken',
    'take withdrawn',
    'take forged',
    'take good',
    'answer good done',
  ]);
});

test('a request that arrives after the sign-out is not carried out', async () => {
  const taker = await start(['during the sign-out']);
  // The take itself succeeds, and the sign-in is checked again after it. So the request is taken
  // but never reaches the runner.
  expect([taker.steps, [...taker.running.keys()]]).toEqual([['take during the sign-out'], []]);
});

test('a sign-out stops a request that is being taken, and takes no more if the person returns to the window', async () => {
  const waiting = ['before the sign-out'];
  const taker = await start(waiting);
  waiting.push('later');
  await taker.setLastUsed(false);
  // `isSignedIn` still returns true in this test, so `later` is left alone only because the
  // sign-out has ended the following of the window.
  await taker.setLastUsed(true);
  expect(taker.steps).toEqual([
    'take before the sign-out',
    'cancel before the sign-out',
    'last answer before the sign-out failed',
  ]);
});

test('a stop while a request is being taken reaches it, but none that is taken later', async () => {
  const waiting = ['during a stop'];
  const taker = await start(waiting);
  waiting.push('later');
  await taker.report();
  // The stop arrives before the runner knows the request, so it is held back and passed on after
  // `carryOut`. The step proves this order, because it lists what the runner already had. `later`
  // gets no stop, because each take collects only the stops that occur during it.
  expect(taker.steps).toEqual(['take during a stop', 'stop stopped after during a stop', 'take later']);
});

test("ignores events about another computer's or another window's requests", async () => {
  const waiting: string[] = [];
  const taker = await start(waiting);
  // From here on any read of the waiting list would take `a`, so empty steps prove that the three
  // events caused none.
  waiting.push('a');
  await taker.broadcast('waiting', { computer_key: 'elsewhere' });
  await taker.broadcast('waiting', null);
  await taker.broadcast('cancelled', { id: 'a' });
  expect(taker.steps).toEqual([]);
  await taker.broadcast('waiting', { computer_key: 'quiet-computer' });
  expect(taker.steps).toEqual(['take a']);
});

test('however the site names its events, a waiting request is taken at once, and only a cancel stops one', async () => {
  const waiting: string[] = [];
  const taker = await start(waiting);
  waiting.push('a', 'b');
  await taker.broadcast('agent.wants-something', { computer_key: 'quiet-computer', id: 'a' });
  // The event names only `a`, but it merely triggers a read of the whole list, so `b` is taken
  // too.
  expect(taker.steps).toEqual(['take a', 'take b']);
  await taker.broadcast('agent.request.taken', { computer_key: 'quiet-computer', id: 'a' });
  // The id is looked for among all values of the body, so it is found under `request` as well as
  // under `id`.
  await taker.broadcast('agent.request.canceled', { computer_key: 'quiet-computer', request: 'b' });
  expect(taker.steps.slice(2)).toEqual(['cancel b']);
});

test('a window that the person has left takes no more requests, but handles cancels until its last request has ended', async () => {
  let openSocket = () => {};
  const waiting = ['long'];
  const taker = await start(waiting, new Promise<void>((resolve) => (openSocket = resolve)));
  await taker.setLastUsed(false);
  // The socket opens after the person has left the window. The channel is joined all the same,
  // because `long` has not ended and its cancel must still arrive.
  openSocket();
  waiting.push('next');
  await taker.report();
  await taker.broadcast('waiting', { computer_key: 'quiet-computer' });
  await taker.broadcast('cancelled', { id: 'long' });
  await taker.finish('long', { outcome: 'failed', reason: 'cancelled' });
  expect([taker.steps, taker.handlers.size]).toEqual([['take long', 'cancel long', 'answer long failed'], 0]);
});

test('takes requests that were announced while the channel was not subscribed', async () => {
  const waiting: string[] = [];
  const taker = await start(waiting);
  waiting.push('missed');
  // No event announced `missed`. The subscription itself must cause the read.
  await taker.broadcast(SUBSCRIBED_EVENT, {});
  expect(taker.steps).toEqual(['take missed']);
});

test('without a live connection, it takes the waiting requests after each report', async () => {
  const waiting: string[] = [];
  const taker = await start(waiting, Promise.reject(new Error('No socket.')));
  waiting.push('a');
  await taker.report();
  expect(taker.steps).toEqual(['take a']);
});

test.each([
  ['is closed', 'leave'],
  ['ends its sign-in', 'signOut'],
] as const)('a page that %s answers its unfinished requests, because nobody else will', async (_, end) => {
  const taker = await start(['ended', 'slow', 'large', 'long']);
  await taker.finish('ended', DONE);
  await taker.finish('slow', DONE);
  taker.refusals.push('lost');
  // This answer is larger than what the browser still sends for a page that is being closed.
  await taker.finish('large', { outcome: 'done', result: { output: '字'.repeat(30_000) } });
  // Keeps only the steps that the end of the page causes. `ended` is missing from them because its
  // answer was already accepted.
  taker.steps.length = 0;
  taker[end]();
  // Compared without waiting, because a page that is going away may not get to run later
  // callbacks.
  expect(taker.steps).toEqual([
    'last answer slow done',
    'last answer large failed',
    'cancel long',
    'last answer long failed',
  ]);
});

test('answers that a page could not send before it was closed are sent once by the next page', async () => {
  const storage = new Map<string, string>();
  const first = await start(['ended', 'long', 'refused'], undefined, storage);
  first.refusals.push(404);
  await first.finish('refused', DONE);
  // One loss is for the first try of `ended`, and two are for the last answers that `leave` sends
  // for `ended` and `long`. The 404 above was final, so `refused` is no longer stored.
  first.refusals.push('lost', 'lost', 'lost');
  await first.finish('ended', DONE);
  first.leave();

  const next = await start([], undefined, storage);
  expect(next.steps).toEqual(['answer ended done', 'answer long failed']);
  // The second page removed each stored answer once the site had accepted it, so a third page
  // finds none.
  expect((await start([], undefined, storage)).steps).toEqual([]);
});

test('an answer is sent until the site accepts it, in spite of a lost connection, a restart of the site and a renewed sign-in', async () => {
  const taker = await start(['a']);
  taker.refusals.push('lost', 'lost', 503, 500, 401);
  await taker.finish('a', DONE);
  // The first try and the four after it fail. After 1 + 2 + 4 + 8 = 15 seconds nothing has been
  // accepted, and the sixth try succeeds within the last 16.
  for (const seconds of [1, 2, 4, 8, 16]) {
    expect(taker.steps).toEqual(['take a']);
    await taker.timers.pass(seconds * 1000);
  }
  expect(taker.steps).toEqual(['take a', 'answer a done']);
  await taker.timers.pass(600_000);
  expect(taker.steps).toHaveLength(2);
});

test('a waiting answer is sent as soon as the site can be reached again, and once more when the sign-in ends', async () => {
  const taker = await start(['a', 'b', 'c']);
  const answered = async (id: string, ...refusals: 'lost'[]) => {
    taker.refusals.push(...refusals);
    await taker.finish(id, DONE);
  };
  await answered('a', 'lost');
  // No time passes on the timers here, so the answer to `a` is sent again because of the event and
  // not because a delay has ended.
  await taker.broadcast(SUBSCRIBED_EVENT, {});
  await answered('b', 'lost');
  await taker.report();
  // The second loss is meant for the one more try at the end. Any try after that would be accepted
  // and would add a step for `c`.
  await answered('c', 'lost', 'lost');
  taker.stop();
  await taker.timers.pass(600_000);
  expect(taker.steps.slice(3)).toEqual(['answer a done', 'answer b done']);
});

test('if the site cannot accept an answer, the agent is told that the outcome is unknown', async () => {
  const taker = await start(['large', 'over']);
  taker.refusals.push(413);
  await taker.finish('large', DONE);
  await taker.timers.pass(1000);
  taker.refusals.push(404);
  await taker.finish('over', DONE);
  await taker.timers.pass(600_000);
  // The 413 leads to a second, small answer that reports a failure. The 404 is final, so nothing
  // more is sent for `over` even after ten minutes.
  expect(taker.steps.slice(2)).toEqual(['answer large failed']);
});
