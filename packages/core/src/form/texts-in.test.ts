/*
 * Checks that nested header values are collected, while the number and the token are skipped.
 */
import { expect, test } from 'vitest';
import { textsIn } from './texts-in';

test('the texts of a form are offered without its token', () => {
  const form = { name: '查詢庫存', timeout: 5, headers: { 'X-Shop': '台北' }, token: 'sk-123' };
  expect(textsIn(form)).toBe('查詢庫存\n台北');
});
