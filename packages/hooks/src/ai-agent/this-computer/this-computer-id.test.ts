/*
 * Tests how followers of one computer share its id, with a fake computer that gives prepared
 * answers and can announce new ids.
 */
import { createListeners } from '@velmora/core/async/listeners';
import { nextTurn } from '@velmora/test-kit/ai-agent/hand-site';
import { expect, test } from 'vitest';
import { followThisComputerId } from './this-computer-id';

function computerAnswering(...answers: (string | Error)[]) {
  const announcements = createListeners<[string]>();
  const computer = {
    async id() {
      // Each read uses up one answer. A read too many fails, and its follower would hear 'failed',
      // so the expected lists also count the reads.
      const answer = answers.shift() ?? new Error('Asked once too often.');
      if (answer instanceof Error) throw answer;
      return answer;
    },
    subscribe: announcements.on,
  };
  const follow = () => {
    const heard: string[] = [];
    const stop = followThisComputerId(computer, {
      onId: (id) => heard.push(id),
      onFailed: () => heard.push('failed'),
    });
    return { heard, stop };
  };
  return { follow, announce: announcements.tell };
}

test('all followers share one read, and each of them gets every new id once', async () => {
  const { follow, announce } = computerAnswering('kept');
  const [first, leaving] = [follow(), follow()];
  await nextTurn();
  leaving.stop();
  announce('new');
  announce('new');
  const late = follow();
  await nextTurn();
  // The second announcement repeats the id, so it is not heard. The late follower starts after the
  // change and gets the current id, not 'kept'.
  expect([first.heard, leaving.heard, late.heard]).toEqual([['kept', 'new'], ['kept'], ['new']]);
});

test('an id that is announced during the read is newer than the result of the read', async () => {
  const { follow, announce } = computerAnswering('kept');
  const { heard } = follow();
  // The read has not settled yet, so its result 'kept' has to be dropped.
  announce('new');
  await nextTurn();
  expect(heard).toEqual(['new']);
});

test('after a failed read, the next follower starts a new read for everyone', async () => {
  const { follow } = computerAnswering(new Error('offline'), 'pc');
  const first = follow();
  await nextTurn();
  const second = follow();
  await nextTurn();
  // The first follower did not ask again. It hears 'pc' because the result of a read is told to
  // all followers.
  expect([first.heard, second.heard]).toEqual([['failed', 'pc'], ['pc']]);
});
