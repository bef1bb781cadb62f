/*
 * Checks masking by search and, past the comparison limit, of the whole text.
 */
import { expect, test } from 'vitest';
import { maskOf } from './mask-secrets';

test('a page cannot keep the program busy with megabytes of text that is like its secrets', () => {
  const half = 'a'.repeat(400);
  const mask = maskOf([`${half}b${half}`]);
  expect(mask(`密碼：${half}b${half}`)).toBe('密碼：••••');
  // 1,500,000 × 801 characters exceeds `MOST_COMPARED`, so the text is replaced unsearched.
  expect(mask('a'.repeat(1_500_000))).toBe('••••');
});
