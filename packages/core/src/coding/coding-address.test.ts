/*
 * Checks that the paths built for coding pages are read back as the same pages, and that near
 * misses lead to the start.
 */
import { expect, test } from 'vitest';
import { codingConversationPath, codingDraftPath, readCodingAddress } from './coding-address';

const ID = 'c0d10000-0000-4000-8000-00000000000a';

test.each([
  ['/coding', { view: 'none' }],
  [codingConversationPath(ID), { view: 'conversation', conversationId: ID }],
  [codingDraftPath(ID), { view: 'draft', environmentId: ID }],
])('%s is a page', (path, page) => {
  expect(readCodingAddress(path)).toEqual({ kind: 'page', page });
});

// Matching is exact: a trailing slash, an upper-case id, an extra segment or a prefix is enough to
// redirect.
test.each([
  '/coding/',
  codingConversationPath(ID.toUpperCase()),
  '/coding/new/',
  `${codingDraftPath(ID)}/more`,
  `/x${codingDraftPath(ID)}`,
])('%s is redirected to the start of the app', (path) => {
  expect(readCodingAddress(path)).toEqual({ kind: 'redirect', to: '/coding' });
});
