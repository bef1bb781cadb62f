/*
 * Checks `isSameValue` from both sides: each row holds a value as sent, the form it is read back
 * in, and a value that must count as different.
 */
import { expect, test } from 'vitest';
import { isSameValue } from './same-value';

const START = '2026-07-24T02:15:00.000Z';
/**
 * `FROM_SITE` is the same instant as `START`, written with six decimals and an offset, so
 * comparing the texts would fail. `LATER` is exactly one day after.
 */
const [FROM_SITE, LATER] = ['2026-07-24T02:15:00.000000+00:00', '2026-07-25T02:15:00.000Z'];

test.each<[string, unknown, unknown, unknown]>([
  ['a person', 'lin', { id: 'lin', name: '林怡君' }, { id: 'wu', name: '林怡君' }],
  ['a linked row', { rows: [{ id: '1' }], unseen: 0 }, { rows: [{ id: '1', title: '甲' }] }, { rows: [] }],
  ['a moment', START, FROM_SITE, LATER],
  ['a range without an end', { start: START, end: null }, FROM_SITE, { start: START, end: LATER }],
  ['a box that is not ticked', false, undefined, true],
  ['a text that ends with a blank', '字 ', '字', '字字'],
  ['a blank text', ' ', null, '字'],
  ['a number', 12, '12', 13],
  ['an order', ['a', 'b'], ['a', 'b'], ['b', 'a']],
])('%s is the same as the site returns it, and differs from another value', (_, sent, read, other) => {
  expect([isSameValue(sent, read), isSameValue(sent, other)]).toEqual([true, false]);
});
