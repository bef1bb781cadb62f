/*
 * Checks which paths open a conversation page, which are redirected and which belong to another
 * part of the site.
 */
import { expect, test } from 'vitest';
import { readConversationAddress } from './conversation-address';

const ID = 'c0000000-0000-4000-8000-000000000001';
/**
 * Where an unreadable address below `/conversation` leads.
 */
const FALLBACK = { kind: 'redirect', to: '/conversation/internal', bare: false };

// A trailing slash redirects to the same page without it. `%2F` is not decoded, so it stays within
// the id and fails the UUID check. The app's name is case-sensitive.
test.each([
  ['/conversation/external', { kind: 'page', page: { tab: 'external', conversationId: null } }],
  [`/conversation/internal/${ID}`, { kind: 'page', page: { tab: 'internal', conversationId: ID } }],
  ['/conversation', { ...FALLBACK, bare: true }],
  [`/conversation/external/${ID}/`, { ...FALLBACK, to: `/conversation/external/${ID}` }],
  ['/conversation/other', FALLBACK],
  [`/conversation/external/${ID}/more`, FALLBACK],
  [`/conversation/external/..%2F..%2F${ID}`, FALLBACK],
  [`/conversation/external/${ID}%2F..`, FALLBACK],
  ['/Conversation/internal', { kind: 'none' }],
  ['/conversations', { kind: 'none' }],
])('the address %s is read as %j', (path, address) => {
  expect(readConversationAddress(path)).toEqual(address);
});
