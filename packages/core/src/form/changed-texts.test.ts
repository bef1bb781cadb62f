/*
 * Checks that changed texts are collected at any depth, in key order.
 */
import { expect, test } from 'vitest';
import { changedTexts } from './changed-texts';

test('only the texts that were changed in a form are offered, in its lists and records too', () => {
  const before = { name: '查詢庫存', url: '', headers: null, prompts: ['哪本好看？', '幾點開門？'] };
  const form = {
    ...before,
    timeout: 5,
    headers: { 'X-Shop': '台北' },
    prompts: ['哪本好看？', '幾點關門？'],
  };
  // `headers` was null before, so its text is new, while the number 5 is skipped.
  expect(changedTexts({ ...form, opened: before }, { ...before, opened: before })).toBe('台北\n幾點關門？');
  expect(changedTexts('SHOP', 'BOOK')).toBe('SHOP');
});
