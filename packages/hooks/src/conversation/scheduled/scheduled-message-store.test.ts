/*
 * Schedules a message while the response gets lost, and checks both what the person is told and
 * what the site has stored.
 */
import { openSite } from '@velmora/test-kit/site/open-site';
import { expect, test } from 'vitest';
import { SEEDED_CHATS as CHATS } from '../../../../../practice-site/src/features/conversation/seed/seeded-chats';
import { createScheduledMessageStore, SCHEDULE_UNSURE_WORDS } from './scheduled-message-store';

test('if it is not known whether a message was scheduled, it is not sent again, and the person is told where to look', async () => {
  const { site, http } = await openSite({ seeds: ['conversation'] });
  const store = createScheduledMessageStore({ http, currentUser: { id: 'lin', name: '', avatarUrl: null } });
  // Only one POST loses its response, so a second attempt would get through and leave a second
  // row.
  site.disturb({ method: 'POST', loseResponse: true, times: 1 });
  // 86,400,000 ms is 24 hours, so the time is in the future.
  const sendAt = new Date(Date.now() + 86_400_000).toISOString();
  const outcome = await store
    .getState()
    .schedule({ conversationId: CHATS.withWu }, { content: '記得帶圖' }, sendAt);
  expect(outcome).toEqual({ scheduled: false, refusal: SCHEDULE_UNSURE_WORDS });
  expect(site.tables.chat_scheduled_messages.where({ content: '記得帶圖' })).toHaveLength(1);
});
