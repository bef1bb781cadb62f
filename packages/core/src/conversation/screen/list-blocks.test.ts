/*
 * Checks that cutting a changed list again keeps each surviving message under its old block id.
 * One cut of 92 messages, made without a previous one, serves every case as the `previous`
 * argument, so the cases do not depend on each other.
 */
import { sampleMessage, sampleMessages } from '@velmora/test-kit/conversation/sample-messages';
import { expect, it } from 'vitest';
import type { Message } from '../message';
import { listBlocksOf, type ListBlock } from './list-blocks';

const BLOCK_SIZE = 30;

const keysByMessage = (blocks: ListBlock<Message>[]) =>
  new Map(blocks.flatMap(({ id: key, items }) => items.map(({ id }) => [id, key] as const)));

const all = sampleMessages(BLOCK_SIZE * 10);
/**
 * The last 92 of 300 messages, so the blocks start at 0, 30, 60 and 90, and the last one holds
 * only 2.
 */
const shown = all.slice(-BLOCK_SIZE * 3 - 2);
const blocks = listBlocksOf(shown, BLOCK_SIZE, []);
const fresh = sampleMessage('new');

it.each<[string, Message[]]>([
  ['a message is added', [...shown, fresh]],
  ['the older messages arrive', all],
  ['the first message of a block is replaced by its synced copy', shown.with(-2, fresh)],
  ['the first message of a block is deleted', shown.toSpliced(BLOCK_SIZE, 1)],
  ['a late message is added to a full block', shown.toSpliced(BLOCK_SIZE + 5, 0, fresh)],
  ['the last blocks go', shown.slice(0, BLOCK_SIZE)],
  ['another conversation opens', all.slice(0, 70)],
  ['the list empties', []],
])('keeps every message in its block when %s', (_, messages) => {
  const next = listBlocksOf(messages, BLOCK_SIZE, blocks);
  expect(next.flatMap((block) => block.items)).toEqual(messages);
  expect(new Set(next.map(({ id }) => id)).size).toBe(next.length);
  for (const block of next) {
    expect(messages[block.start]).toBe(block.items[0]);
    // A block may outgrow its size. When the older messages arrive, the 28 left over before the
    // old first block join it, which makes 58.
    expect(block.items.length).toBeLessThanOrEqual(BLOCK_SIZE * 2);
  }
  const before = keysByMessage(blocks);
  for (const [id, key] of keysByMessage(next)) expect(before.get(id) ?? key).toBe(key);
});

it('makes a new object only for the block in which a message changed', () => {
  // Place 31 is inside the second block. A change to that block's last message would also renew
  // the third, through `before`.
  const next = listBlocksOf(shown.with(BLOCK_SIZE + 1, { ...shown[BLOCK_SIZE + 1]! }), BLOCK_SIZE, blocks);
  expect(next.map((block, place) => block === blocks[place])).toEqual([true, false, true, true]);
});
