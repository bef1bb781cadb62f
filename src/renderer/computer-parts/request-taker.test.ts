import { createListeners } from '@velmora/core/listeners';
import type { RequestAnswer } from '@velmora/core/platform/signed-request';
import { SUBSCRIBED_EVENT } from '@velmora/core/web/collab/collab-socket';
import { createFakeDesktopBridge } from '@velmora/test-kit/fake-desktop-bridge';
import { expect, onTestFinished, test, vi } from 'vitest';
import type { Companion } from './companion';
import { requestTakerCompanion } from './request-taker';

const DONE: RequestAnswer = { outcome: 'done', result: {} };
const settle = () => new Promise((resolve) => setImmediate(resolve));

/** The site lists every id of `waiting` for ever, so only the taker keeps one from being taken twice. */
async function start(waiting: string[], socketOpens: Promise<unknown> = Promise.resolve()) {
  const warn = vi.spyOn(console, 'warn').mockImplementation(() => {});
  onTestFinished(() => warn.mockRestore());
  const steps: string[] = [];
  const running = new Map<string, (answer: RequestAnswer | null) => void>();
  const bridge = createFakeDesktopBridge();
  const reported = createListeners();
  const page = new EventTarget();

  const handlers = new Map<(body: unknown) => void, string>();
  const channel = {
    listen: (event: string, handler: () => void) => (handlers.set(handler, event), channel),
    stopListening: (_: string, handler: () => void) => (handlers.delete(handler), channel),
  };
  const socket = { ready: () => socketOpens.then(() => ({ join: () => channel })) };

  const stop = requestTakerCompanion({
    computer: bridge.desktop.computer,
    programWindows: bridge.desktop.programWindows,
    report: { onReported: reported.on },
    label: 'Test',
    page,
    events: { waiting: 'waiting', cancelled: 'cancelled', cancelledIdField: 'id' },
    calls: {
      waiting: async () => waiting,
      async take(_, id) {
        steps.push(`take ${id}`);
        if (id === 'broken') throw new Error('The site failed.');
        return id === 'withdrawn' ? null : id;
      },
      async answer(_, id, { outcome }, options) {
        steps.push(options?.keepalive ? `last answer ${id} ${outcome}` : `answer ${id}`);
        if (id === 'slow') await new Promise(() => {});
      },
    },
    runner: {
      carryOut: (signed) => new Promise((resolve) => running.set(signed, resolve)),
      cancel: async (id) => void steps.push(`cancel ${id}`),
    },
  })({ socket, startUp: { currentUser: { id: 'lin' } } } as unknown as Parameters<Companion>[0]);
  onTestFinished(stop);
  await settle();

  return {
    steps,
    running,
    handlers,
    leave: () => page.dispatchEvent(new Event('pagehide')),
    report: () => (reported.tell(), settle()),
    finish: (id: string, answer: RequestAnswer | null) => (running.get(id)!(answer), settle()),
    setLastUsed: (isLastUsed: boolean) => (
      bridge.tell('programWindows', 'onLastUsedChange', isLastUsed),
      settle()
    ),
    async broadcast(event: string, body: unknown) {
      for (const [handler, name] of handlers) if (name === event) handler(body);
      await settle();
    },
  };
}

test('takes each request once, runs them side by side, and only passes on an answer that there is', async () => {
  const taker = await start(['broken', 'withdrawn', 'forged', 'good']);
  await taker.report();
  expect([...taker.running.keys()]).toEqual(['forged', 'good']);
  await taker.finish('good', DONE);
  await taker.finish('forged', null);
  await taker.setLastUsed(false);
  await taker.setLastUsed(true);
  expect(taker.steps).toEqual(['take broken', 'take withdrawn', 'take forged', 'take good', 'answer good']);
});

test("ignores events about another computer's or another window's requests", async () => {
  const waiting: string[] = [];
  const taker = await start(waiting);
  waiting.push('a');
  await taker.broadcast('waiting', { computer_key: 'elsewhere' });
  await taker.broadcast('waiting', null);
  await taker.broadcast('cancelled', { id: 'a' });
  expect(taker.steps).toEqual([]);
  await taker.broadcast('waiting', { computer_key: 'quiet-computer' });
  expect(taker.steps).toEqual(['take a']);
});

test('a window that the person has left takes nothing more, but hears cancels until its last request has ended', async () => {
  let openSocket = () => {};
  const waiting = ['long'];
  const taker = await start(waiting, new Promise<void>((resolve) => (openSocket = resolve)));
  await taker.setLastUsed(false);
  openSocket();
  waiting.push('next');
  await taker.report();
  await taker.broadcast('waiting', { computer_key: 'quiet-computer' });
  await taker.broadcast('cancelled', { id: 'long' });
  await taker.finish('long', { outcome: 'failed', reason: 'cancelled' });
  expect([taker.steps, taker.handlers.size]).toEqual([['take long', 'cancel long', 'answer long'], 0]);
});

test('takes what was announced while the channel was not subscribed', async () => {
  const waiting: string[] = [];
  const taker = await start(waiting);
  waiting.push('missed');
  await taker.broadcast(SUBSCRIBED_EVENT, {});
  expect(taker.steps).toEqual(['take missed']);
});

test('without a live connection it still takes what waits after each report', async () => {
  const waiting: string[] = [];
  const taker = await start(waiting, Promise.reject(new Error('No socket.')));
  waiting.push('a');
  await taker.report();
  expect(taker.steps).toEqual(['take a']);
});

test('a page that goes answers what it still carries out, since nobody else will', async () => {
  const taker = await start(['ended', 'slow', 'long']);
  await taker.finish('ended', DONE);
  await taker.finish('slow', DONE);
  taker.steps.length = 0;
  taker.leave();
  expect(taker.steps).toEqual(['last answer slow done', 'last answer long failed']);
});
