/*
 * Checks the queue of child pages that wait for a link in the body of their parent, first through
 * its stored JSON and then through the two filters that compare queued ids with the page tree.
 */
import { expect, test } from 'vitest';
import { deadBlockIds, liveChildIds } from './queued-block-ids';
import { createPendingChildBlocks } from './pending-child-blocks';

test('a new child page stays in the queue until its parent shows a link to it', () => {
  // The list under "wrong" holds a number, so reading drops it, and the next write leaves it out.
  let stored = '{"f":["a"],"wrong":[1]}';
  const queue = createPendingChildBlocks({ read: () => stored, write: (text) => void (stored = text) });
  queue.queueChildBlock('f', 'b');
  queue.queueChildBlock('f', 'a');
  queue.queueChildBlock(null, 'c');
  expect(stored).toBe('{"f":["a","b"]}');
  queue.markChildBlocksAdded('f', ['a', 'other']);
  expect(stored).toBe('{"f":["b"]}');
  queue.markChildBlocksAdded('f', ['b']);
  expect(stored).toBe('{}');
});

test('the queue works in memory if the storage fails', () => {
  const refuse = () => {
    throw new Error('denied');
  };
  const queue = createPendingChildBlocks({ read: refuse, write: refuse });
  // The new queue is held in memory before the write is tried, so the error does not lose the id.
  queue.queueChildBlock('f', 'a');
  expect(queue.queuedChildBlocksFor('f')).toEqual(['a']);
  queue.resetQueuedChildBlocks();
  expect(queue.queuedChildBlocksFor('f')).toEqual([]);
});

test('the page tree decides which queued links are added and which ones are removed', () => {
  const pages = [
    { id: 'here', parent_id: 'f', archived: false },
    { id: 'archived', parent_id: 'f', archived: true },
    { id: 'moved', parent_id: null, archived: false },
  ];
  const queued = ['gone', 'here', 'archived', 'moved', 'gone'];
  expect(liveChildIds(queued, pages, 'f')).toEqual(['here']);
  // The archived page still has this parent, so it is neither live nor dead. The repeated "gone"
  // is reported once.
  expect(deadBlockIds(queued, pages, 'f')).toEqual({ deleted: ['gone'], moved: ['moved'] });
});
