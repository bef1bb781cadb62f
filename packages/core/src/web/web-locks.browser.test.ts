/*
 * Plays two windows in one page that share the browser's real locks, while timers, unsaved work
 * and HTTP client are separate for each. The first window's request gets no answer, so it keeps
 * its lock, and the second has to wait until its patience ends and it steals the lock.
 */
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import * as v from 'valibot';
import { expect, onTestFinished, test, vi } from 'vitest';
import { call, endpoint } from '../http/endpoint';
import { createHttpClient } from '../http/http-client';
import { createUnsavedWork } from '../workspace/unsaved-work';
import { guardWaitingWrites } from './leave/guard-waiting-writes';
import { createWebLocks } from './web-locks';

const saveEndpoint = endpoint({
  method: 'PUT',
  path: '/lists/:id',
  body: v.any(),
  whenLost: 'again',
  answer: 'none',
});

test("a save waits for another window's, but not for ever if that window hangs, and closing asks meanwhile", async () => {
  const openWindow = (fetch: () => Promise<Response>) => {
    // Each window has its own timers, because in a window that hangs, not even the time limits of requests end.
    const timers = createHandTimers();
    const work = createUnsavedWork(timers);
    const tokens = { token: () => null, ensure: async () => null };
    const locks = createWebLocks(navigator.locks, timers);
    const client = createHttpClient({ baseUrl: '', tokens, fetch, locks });
    const http = guardWaitingWrites({ ...client, timers }, work);
    return {
      timers,
      work,
      save: () => call(http, saveEndpoint, { params: { id: 1 }, body: async () => [] }),
    };
  };
  const { promise: late, resolve: answerLate } = Promise.withResolvers<Response>();
  onTestFinished(() => answerLate(new Response()));
  const silent = vi.fn(() => late);
  void openWindow(silent).save();
  await expect.poll(() => silent.mock.calls.length).toBe(1);

  const answers = vi.fn(async () => new Response());
  const second = openWindow(answers);
  const saved = second.save();
  // The query covers the whole origin. One pending request means that the second save is queued
  // behind the first.
  await expect.poll(async () => (await navigator.locks.query()).pending!.length).toBe(1);
  expect([answers.mock.calls.length, second.work.isLostBy('close')]).toEqual([0, true]);
  // Exactly the default patience of `createWebLocks`. Only the second window's clock moves, so the
  // first stays hung and cannot release its lock by a time limit.
  await second.timers.pass(60_000);
  await saved;
  await expect.poll(() => second.work.isLostBy('close')).toBe(false);
});
