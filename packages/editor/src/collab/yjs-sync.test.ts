/*
 * Checks how a body's own edits are gathered into requests, and what happens when those fail,
 * overlap, are refused or must wait. `open` starts a real sync on a Yjs document, and each test
 * moves the clock by hand and settles the requests it wants settled. What was sent is mostly
 * judged by applying the payloads to an empty document, so the tests depend on the text that can
 * be rebuilt and not on the bytes.
 */
import { base64ToBytes, bytesToBase64 } from '@velmora/core/text/base64';
import { createHandRoom } from '@velmora/test-kit/editor/hand-room';
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { beforeEach, expect, test, vi } from 'vitest';
import * as Y from 'yjs';
import { hasGap } from './body-document';
import { startYjsSync, type YjsSyncOptions } from './yjs-sync';

beforeEach(() => {
  const quiet = [vi.spyOn(console, 'error'), vi.spyOn(console, 'warn')].map((spy) =>
    spy.mockImplementation(() => {}),
  );
  // Vitest runs a function returned from `beforeEach` after each test.
  return () => quiet.forEach((spy) => spy.mockRestore());
});

/**
 * Time only moves with `timers.pass`, and a request stays under way until the test calls its
 * `succeed` or `fail`. Awaiting `timers.pass(0)` lets a settled promise take effect without moving
 * the clock.
 */
function open(options: Partial<YjsSyncOptions<void>> = {}) {
  const { doc = new Y.Doc() } = options;
  const timers = createHandTimers(0);
  const room = createHandRoom([]);
  const sends: { at: number; payload: string; succeed(): void; fail(error?: unknown): void }[] = [];
  const told: string[] = [];
  const sync = startYjsSync({
    doc,
    timers,
    channel: room.join('lin'),
    event: '.page.updated',
    socketId: () => '1.1',
    load: async () => {},
    sendUpdate: (payload) =>
      new Promise<void>((succeed, fail) => sends.push({ at: timers.now(), payload, succeed, fail })),
    onSaveError: () => told.push('failed'),
    onSaved: () => told.push('saved'),
    ...options,
  });
  const text = doc.getText();
  return {
    doc,
    sync,
    timers,
    room,
    sends,
    told,
    text,
    type: (words: string) => text.insert(text.length, words),
  };
}

/**
 * Yjs holds back an update whose predecessors are missing, so a forgotten payload would otherwise
 * look like shorter text.
 */
function textOf(...payloads: string[]): string {
  const doc = new Y.Doc();
  for (const payload of payloads) Y.applyUpdate(doc, base64ToBytes(payload));
  return hasGap(doc) ? 'a gap' : doc.getText().toJSON();
}

function updateWith(words: string): string {
  const doc = new Y.Doc();
  doc.getText().insert(0, words);
  return bytesToBase64(Y.encodeStateAsUpdate(doc));
}

test('what was typed before the start is sent in one request, however large it is', async () => {
  const doc = new Y.Doc();
  doc.getText().insert(0, '早'.repeat(100_000));
  const { timers, sends, type } = open({ doc });
  await timers.pass(100);
  type('安');
  await timers.pass(5000);
  // The old text is added at 0 and would go out at 300, but typing at 100 restarts the quiet gap
  // of 300 ms.
  expect(sends.map(({ at }) => at)).toEqual([400]);
  expect(textOf(sends[0]!.payload)).toBe(`${'早'.repeat(100_000)}安`);
});

test('continuous typing is sent every 5 seconds, and after a failure with the next try', async () => {
  const { timers, sends, type } = open();
  async function typeFor(seconds: number): Promise<number[]> {
    const sentBefore = sends.length;
    // A key every 100 ms never leaves the quiet gap, so only the limit of 5000 ms can send.
    for (let key = 0; key < seconds * 10; key++) {
      type('字');
      await timers.pass(100);
    }
    return sends.slice(sentBefore).map(({ at }) => at);
  }
  expect(await typeFor(10)).toEqual([5000, 10_000]);
  sends.at(-1)!.fail();
  // The first key is typed before the failure is handled and starts a new wait until 15 000. The
  // failure must replace that wait with its own of one second.
  expect(await typeFor(2)).toEqual([11_000]);
  // The last key came at 11 900, so the quiet gap ends at 12 200.
  await timers.pass(300);
  expect(textOf(...sends.map(({ payload }) => payload))).toBe('字'.repeat(120));
});

test('updates from the history or the channel are never sent back, and an unreadable one is skipped', async () => {
  const { timers, sends, room, text } = open({
    load: async (draw) => draw(['not base64!', updateWith('甲'), updateWith('壞掉的').slice(0, 12)]),
  });
  // The sync listens to the channel only after `load` has settled.
  await timers.pass(0);
  for (const payload of [7, updateWith('乙')]) room.send('.page.updated', { payload });
  await timers.pass(5000);
  // Both characters were inserted at the start by different clients, so their order depends on
  // random client ids.
  expect([...text.toJSON()].sort()).toEqual(['乙', '甲']);
  expect(sends).toEqual([]);
});

test('a failed request is repeated after doubling waits, until it succeeds', async () => {
  const { timers, sends, told, type, sync } = open();
  type('字');
  await timers.pass(300);
  // The wait doubles with each failure in a row and stops growing at 30 seconds.
  for (const seconds of [1, 2, 4, 8, 16, 30, 30]) {
    const failedAt = timers.now();
    sends.at(-1)!.fail();
    await timers.pass(seconds * 1000);
    expect(sends.at(-1)!.at - failedAt).toBe(seconds * 1000);
  }
  expect(sync.unsent().sendingAgain).toBe(true);
  sends.at(-1)!.succeed();
  await timers.pass(60_000);
  expect(told).toEqual([...Array<string>(7).fill('failed'), 'saved']);
  expect(sync.unsent()).toEqual({ bytes: 0, sendingAgain: false });
});

test('requests that the line loses together are sent again a second later, as one', async () => {
  const { timers, sends, told, type } = open();
  for (const letter of '一二三四五六') {
    type(letter);
    await timers.pass(300);
  }
  expect(sends).toHaveLength(6);
  // All five began before any of them failed, so they count as one failure and the wait is 1
  // second. Counted singly, the fifth would make it 16.
  for (const { fail } of sends.slice(1)) fail();
  await timers.pass(1000);
  expect(textOf(sends[0]!.payload, sends[6]!.payload)).toBe('一二三四五六');
  sends[6]!.succeed();
  await timers.pass(0);
  expect(told.at(-1)).toBe('saved');

  // This request was on its way all the time.
  sends[0]!.fail();
  await timers.pass(1000);
  sends[7]!.succeed();
  await timers.pass(0);
  expect(told.slice(-2)).toEqual(['failed', 'saved']);
});

test('a site that fails slowly is asked less and less often, also if requests overlap', async () => {
  const { timers, sends, type } = open();
  for (let second = 0; second < 300; second++) {
    if (second < 6 && second % 2 === 0) type('字');
    await timers.pass(1000);
    // Settling a promise again has no effect, so requests that have already failed can stay in
    // this loop.
    for (const { at, fail } of sends) if (timers.now() - at >= 10_000) fail();
  }
  // A request that fails after 10 seconds and a wait of 30 make a round of about 40 seconds, which
  // gives four or five requests in the last 180 seconds.
  expect(sends.filter(({ at }) => at > 120_000).length).toBeLessThan(10);
});

test('a refused request waits for the next change, and one that overlapped a failure does not report that all is saved', async () => {
  const { timers, sends, told, type, sync } = open({ sendsAgain: () => false });
  for (const letter of '一二') {
    type(letter);
    await timers.pass(300);
  }
  sends[0]!.fail();
  await timers.pass(0);
  // This request began before the other failed, so its success says nothing about the first
  // letter, which still waits.
  sends[1]!.succeed();
  await timers.pass(60_000);
  expect([sends.length, told]).toEqual([2, ['failed']]);
  expect(sync.unsent().bytes).toBeGreaterThan(0);

  type('三');
  sync.stop();
  // Stopping sends at once, so no time has to pass. The last request carries the refused letter
  // together with the new one.
  expect(textOf(sends[1]!.payload, sends[2]!.payload)).toBe('一二三');
});

test("a reader's updates are kept without a message, and sent when the person may write", async () => {
  let mayWrite = false;
  const { timers, sends, type, sync } = open({ mayWrite: () => mayWrite });
  type('補');
  await timers.pass(5000);
  // Updates that may not be written are left out of `bytes`, although the outbox still holds them.
  expect([sends, sync.unsent().bytes]).toEqual([[], 0]);

  mayWrite = true;
  type('寫');
  await timers.pass(300);
  // The second character was inserted after the first and cannot be applied without it.
  expect(textOf(sends[0]!.payload)).toBe('補寫');
});
