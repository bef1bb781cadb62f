import type { HttpClient } from '@velmora/core/http/http-client';
import { expect, test } from 'vitest';
import { createScheduledMessageStore, SCHEDULE_UNSURE_WORDS } from './scheduled-message-store';

test('after a lost response, a message is not scheduled twice, even if the person has left the app meanwhile', async () => {
  const keys: unknown[] = [];
  const http = {
    async json(_path: string, { formData }: { formData: FormData }) {
      keys.push(formData.get('client_key'));
      throw new TypeError('Failed to fetch');
    },
  } as unknown as HttpClient;
  const scheduleOnVisit = () =>
    createScheduledMessageStore({ http, currentUser: { id: 'lin', name: '', avatarUrl: null } })
      .getState()
      .schedule({ conversationId: 'c1' }, { content: '記得帶圖' }, '2026-12-29T01:00:00.000Z');

  expect(await scheduleOnVisit()).toEqual({ scheduled: false, refusal: SCHEDULE_UNSURE_WORDS });
  await scheduleOnVisit();
  expect(keys).toHaveLength(4);
  expect(new Set(keys).size).toBe(1);
});
