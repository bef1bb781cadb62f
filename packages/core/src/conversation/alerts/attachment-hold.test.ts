/*
 * Checks the hold that keeps a message back until its picture arrives or the wait ends. Time moves
 * only by hand, so each test can place an event before, during or after a read.
 */
import { messageWith } from '@velmora/test-kit/chat-records';
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { expect, test } from 'vitest';
import type { Message } from '../message';
import { createAttachmentHold } from './attachment-hold';

const picture = { id: 1, name: 'a.png', url: '/a', mime_type: 'image/png', size: 1 };

function holdOf(...ids: string[]) {
  const timers = createHandTimers();
  // Stands for what is stored now. Tests change it after the messages were added, and `reread`
  // sees the change.
  const device = new Map(ids.map((id) => [id, messageWith({ id })]));
  const delivered: Message[] = [];
  const hold = createAttachmentHold({
    holdMs: 1000,
    timers,
    // A read takes 100 ms, so that a timer can end or `clear` can be called during it.
    reread: (asked) =>
      new Promise((resolve) => timers.after(100, () => resolve(asked.flatMap((id) => device.get(id) ?? [])))),
    deliver: (message) => void delivered.push(message),
  });
  for (const message of device.values()) hold.add(message);
  return { hold, timers, device, delivered };
}

test('a message is delivered once its picture has synced, or without it after the wait, but not if it was deleted', async () => {
  const { hold, timers, device, delivered } = holdOf('gets a picture', 'stays bare', 'is deleted');
  device.set('gets a picture', messageWith({ id: 'gets a picture', pics: [picture] }));
  device.delete('is deleted');
  // The read inside `recheck` ends only when the timers advance, so both must run together.
  await Promise.all([hold.recheck(), timers.pass(100)]);
  expect(delivered).toMatchObject([{ id: 'gets a picture', pics: [picture] }]);
  await timers.pass(2000);
  expect(delivered.map(({ id }) => id)).toEqual(['gets a picture', 'stays bare']);
});

test('a wait that ends during a recheck delivers the message only once', async () => {
  const { hold, timers, device, delivered } = holdOf('m1');
  // The recheck starts at 950 ms and reads until 1,050 ms, so the wait ends at 1,000 ms in the
  // middle of it.
  await timers.pass(950);
  device.set('m1', messageWith({ pics: [picture] }));
  await Promise.all([hold.recheck(), timers.pass(500)]);
  expect(delivered).toHaveLength(1);
});

test('nothing is delivered after a clear, not even by a read that had already begun', async () => {
  const { hold, timers, delivered } = holdOf('m1');
  // The wait ended at 1,000 ms and its read would finish at 1,100 ms, so `clear` falls between
  // them.
  await timers.pass(1050);
  hold.clear();
  // A message added after the clear must not be delivered either.
  hold.add(messageWith());
  await timers.pass(2000);
  expect(delivered).toEqual([]);
});
