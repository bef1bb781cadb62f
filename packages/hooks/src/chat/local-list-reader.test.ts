/*
 * Tests when a list reader reads, with timers moved by hand and a fake database. `startReader`
 * starts a reader whose reads stay pending until the test settles them through `reads`, which
 * lists them in the order they began. The tests then report changes or the end of the first sync,
 * and count the reads.
 */
import type { LocalChatReader } from '@velmora/sync/local-chat-store/local-chat-reader';
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { expect, test } from 'vitest';
import { createLocalListReader, READ_AGAIN_AFTER_MS } from './local-list-reader';

function startReader() {
  const timers = createHandTimers();
  const reads: { succeed(): void; fail(error: Error): void }[] = [];
  let change = () => {};
  let statusChanged = () => {};
  const database = {
    currentStatus: { hasSynced: false },
    registerListener(listener: { statusChanged(): void }) {
      ({ statusChanged } = listener);
      return () => {};
    },
    onChange(handler: { onChange(): void }) {
      change = handler.onChange;
      return () => {};
    },
  };
  const reader = createLocalListReader({
    tables: ['ai_conversations'],
    read: () => new Promise((succeed, fail) => reads.push({ succeed, fail })),
    timers,
  });
  const started = reader.start({ powerSync: () => database } as unknown as LocalChatReader);
  function endFirstSync() {
    database.currentStatus.hasSynced = true;
    statusChanged();
  }
  return { timers, reads, reader, started, change: () => change(), endFirstSync };
}

test('several quick changes cause one read, and changes during a read cause one more', async () => {
  const { timers, reads, reader, started, change } = startReader();
  reads[0]!.succeed();
  await started;

  change();
  await timers.pass(READ_AGAIN_AFTER_MS - 1);
  // The timer of the first change keeps running, so this change does not push the read back.
  change();
  expect(reads).toHaveLength(1);
  await timers.pass(1);
  expect(reads).toHaveLength(2);

  // Read 1 is still running, so these three rounds only note that one more read is needed. It
  // begins when read 1 ends.
  for (let round = 0; round < 3; round++) {
    change();
    await timers.pass(READ_AGAIN_AFTER_MS);
  }
  expect(reads).toHaveLength(2);
  reads[1]!.succeed();
  await timers.pass(0);
  reads[2]!.succeed();

  change();
  reader.dispose();
  await timers.pass(1_000);
  expect(reads).toHaveLength(3);
});

test('after a long read, the next one waits longer, but not much', async () => {
  const { timers, reads, change } = startReader();
  // The read lasts 60 ms, so the rest is 5 * 60 = 300 ms, which is longer than the usual 200 ms.
  await timers.pass(60);
  reads[0]!.succeed();
  await timers.pass(0);
  change();
  await timers.pass(299);
  expect(reads).toHaveLength(1);
  await timers.pass(1);
  expect(reads).toHaveLength(2);

  // Five times this read would be 300 000 ms, but the rest is capped at 1500 ms.
  await timers.pass(60_000);
  reads[1]!.succeed();
  await timers.pass(0);
  change();
  await timers.pass(1500);
  expect(reads).toHaveLength(3);
});

test('if the first read fails, `start` fails, and the next change reads again', async () => {
  const { timers, reads, started, change } = startReader();
  reads[0]!.fail(new Error('locked'));
  // Only the first read settles the promise of `start`. The reader goes on watching after the
  // failure, so the change below still leads to a read.
  await expect(started).rejects.toThrow('locked');
  change();
  await timers.pass(READ_AGAIN_AFTER_MS);
  expect(reads).toHaveLength(2);
});

test('after the first sync, the list is read again even if no row has arrived', async () => {
  const { timers, reads, started, endFirstSync } = startReader();
  reads[0]!.succeed();
  await started;
  endFirstSync();
  // No time has to pass, because the end of the first sync asks for a read directly and not
  // through the timer for changes.
  await timers.pass(0);
  expect(reads).toHaveLength(2);
});
