/*
 * Checks that trimming and the test for blank texts treat the same characters as empty, including
 * one that takes two UTF-16 units.
 */
import { expect, test } from 'vitest';
import { isBlankLikeTheServer, trimLikeTheServer } from './trim-like-the-server';

test('trims texts, and finds blank ones, in the same way as the site', () => {
  const unseen = '\u3164\u200b\u0085\u{1d173}\0 ';
  expect(trimLikeTheServer(`${unseen}早${unseen}安😀${unseen}`)).toBe(`早${unseen}安😀`);
  expect(isBlankLikeTheServer(unseen)).toBe(true);
  expect(trimLikeTheServer(unseen)).toBe('');
  expect(isBlankLikeTheServer('\u00b7')).toBe(false);
  // This is the second half of U+1D173. The whole character is trimmed, but the half alone must
  // stay.
  expect(trimLikeTheServer('\udd73')).toBe('\udd73');
});
