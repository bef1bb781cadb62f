import type { BodyDoc } from '@velmora/core/document/body-doc';
import { bodyOf } from '@velmora/test-kit/document/bodies';
import { handCalls } from '@velmora/test-kit/hand-calls';
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { watchConsoleErrors } from '@velmora/test-kit/watch-console-errors';
import { expect, test, vi } from 'vitest';
import { type CachedCopyOptions, createCachedCopy } from './cached-copy';
import { sendBeforeRestore, UNSENT_BEFORE_RESTORE } from './send-before-restore';

const [OLD, A, B] = [bodyOf('old'), bodyOf('a'), bodyOf('b')];

function openCopy(options: Partial<CachedCopyOptions> = {}) {
  const timers = createHandTimers();
  const save = handCalls<[BodyDoc], void>();
  const copy = createCachedCopy({ save, timers, ...options });
  copy.markSaved(OLD);
  return { copy, save, timers, sent: () => save.calls.map(({ args }) => args[0]) };
}

test('ten quick changes are read once and saved once, 800 ms after the last', async () => {
  const { copy, timers, sent } = openCopy();
  const read = vi.fn(() => A);
  for (let change = 0; change < 10; change++) {
    copy.queueRead(read);
    await timers.pass(799);
  }
  expect([sent(), copy.waiting()]).toEqual([[], true]);
  await timers.pass(1);
  expect(sent()).toEqual([A]);
  expect(read).toHaveBeenCalledOnce();
});

test('undoing all changes cancels a waiting save, but causes another one if a save is running', async () => {
  const { copy, save, timers, sent } = openCopy();
  copy.queueSave(A);
  copy.queueSave(OLD);
  await copy.flush();
  expect(sent()).toEqual([]);

  copy.queueSave(A);
  await timers.pass(800);
  copy.queueSave(OLD);
  await timers.pass(800);
  expect(sent()).toEqual([A]);
  await save.at(0).answer();
  expect(sent()).toEqual([A, OLD]);
});

test('a failed save is repeated with the current body, and prevents a restore until it succeeds', async () => {
  const { expectError } = watchConsoleErrors();
  let now = A;
  const { copy, save, timers, sent } = openCopy({ readNow: () => now });
  copy.queueSave(A);
  const refused = expect(sendBeforeRestore(copy.flush, copy.waiting)).rejects.toThrow(UNSENT_BEFORE_RESTORE);
  await timers.pass(0);
  await save.at(0).fail();
  await refused;
  await expectError('Failed to save the cached copy');
  now = B;
  await timers.pass(1000);
  expect(sent()).toEqual([A, B]);

  const allowed = sendBeforeRestore(copy.flush, copy.waiting);
  await save.at(1).answer();
  await allowed;
  expect(sent()).toEqual([A, B]);
});

test('a slow read never replaces a newer body, and a read without a result changes nothing', async () => {
  const { copy, timers, sent } = openCopy();
  const slow = handCalls<[], BodyDoc>();
  copy.queueRead(slow);
  await timers.pass(800);
  expect(copy.waiting()).toBe(true);
  copy.queueSave(B);
  copy.queueRead(() => undefined);
  await slow.at(0).answer(A);
  expect(sent()).toEqual([B]);
});

test('a save that may not start keeps waiting; `stop` sends it and accepts no more', async () => {
  let mayStart = false;
  const { copy, save, timers, sent } = openCopy({ mayStart: () => mayStart });
  copy.queueSave(A);
  await copy.flush();
  expect([sent(), copy.waiting()]).toEqual([[], true]);

  mayStart = true;
  void copy.stop();
  copy.queueSave(B);
  await timers.pass(800);
  await save.at(0).answer();
  expect(sent()).toEqual([A]);
});
