/*
 * Checks how block and manager requests behave while an earlier POST stays open. Both tests use a
 * site that records each request and answers the others at once, and hand timers take the place of
 * waiting.
 */
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { expect, test } from 'vitest';
import { createHttpClient } from '../../http/http-client';
import { ANSWER_WITHIN_MS } from '../../http/send-write';
import { blockPerson, unblockPerson } from '../blocks/person-block-requests';
import { refreshCustomerProfile, updateConversationManagers } from './customer-requests';

/** A site that never responds to a POST. */
function openSilentSite() {
  const sent: string[] = [];
  const fetch = async (url: unknown, { method }: RequestInit = {}) => {
    sent.push(`${method} ${String(url)}`);
    // This promise never settles, so `fetch` itself can't end a POST.
    if (method === 'POST') return new Promise<never>(() => {});
    return Response.json({ data: { id: '7', type: 'external' } });
  };
  const timers = createHandTimers();
  const tokens = { token: () => null, ensure: async () => null };
  const client = createHttpClient({ baseUrl: '', tokens, fetch: fetch as typeof globalThis.fetch });
  return { http: { ...client, timers }, sent, timers };
}

test('a block without a response is not sent again after the person was unblocked', async () => {
  const { http, sent, timers } = openSilentSite();
  // Not awaited, so that the block is still open when the unblocking starts. The `catch` is
  // attached at once, so a rejection is handled whenever it comes.
  const blocked = blockPerson(http, '3').catch(() => 'failed');
  await unblockPerson(http, '3');
  // Three times the limit leaves time for a second POST to show up in `sent`.
  await timers.pass(3 * ANSWER_WITHIN_MS);
  expect(await blocked).toBe('failed');
  expect(sent).toEqual(['POST /api/message/blocks', 'DELETE /api/message/blocks/3']);
});

test('assigning a customer to others does not wait for a slow refresh of their profile', async () => {
  const { http, sent } = openSilentSite();
  void refreshCustomerProfile(http, '7').catch(() => {});
  await updateConversationManagers(http, '7', { before: [], changed: ['3'] });
  expect(sent).toContain('PUT /api/message/conversations/7/managers');
});
