/*
 * Checks that three kinds of writes get through a short failure of the site without taking effect
 * twice. Each row gives a name for the test, the endpoint to count and a function that sends the
 * request to the practice site.
 */
import type { HttpClient } from '@velmora/core/http/http-client';
import { openSite } from '@velmora/test-kit/site/open-site';
import { expect, test } from 'vitest';
import type { PracticeSite } from '../../../../../practice-site/src/practice-site';
import { scheduledMessageEndpoints, scheduleMessage } from '../scheduled/scheduled-message-requests';
import { conversationEndpoints } from './conversation-endpoints';
import { createConversation } from './conversation-requests';
import { messageEndpoints } from './message-endpoints';
import { removeReaction } from './message-requests';

const CHAT = 'c0000000-0000-4000-8000-000000000002';
/**
 * One day ahead, counted from the moment the request is made.
 */
const tomorrow = () => new Date(Date.now() + 86_400_000).toISOString();

test.each([
  [
    'a scheduled message',
    scheduledMessageEndpoints.schedule,
    (http: HttpClient) => scheduleMessage(http, CHAT, { content: '早安', sendAt: tomorrow() }),
  ],
  [
    'a new group',
    conversationEndpoints.create,
    (http: HttpClient) =>
      createConversation(http, { type: 'internal', participantIds: ['chen', 'wu'], isGroup: true }),
  ],
  [
    'a removed reaction',
    messageEndpoints.toggleReaction,
    (http: HttpClient, { tables }: PracticeSite) => {
      const own = tables.chat_message_reactions.all().find(({ user_id }) => user_id === 'lin')!;
      // Says that the reaction is still shown on this device, so the removal isn't taken as
      // already done.
      return removeReaction(http, own.message_id!, own.emoji!, async () => false);
    },
  ],
])('%s waits out a short gap of the connection, and is sent once', async (_, endpoint, send) => {
  const { site, http } = await openSite({ as: 'lin', seeds: ['conversation'] });
  site.disturb({ answer: { status: 503 }, times: 2 });
  await send(http, site);
  // The list must be exactly one `true`: a second recorded request would add an entry, and one
  // with a status of 300 or more would give `false`.
  expect(site.askedFor(endpoint).map(({ status }) => status < 300)).toEqual([true]);
});
