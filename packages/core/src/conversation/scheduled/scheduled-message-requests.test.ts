/*
 * Checks that scheduling a message returns the row the site saved although the request itself
 * failed.
 */
import { expect, test } from 'vitest';
import type { HttpClient } from '../../http/http-client';
import type { ScheduledMessage } from './scheduled-message';
import { scheduleMessage } from './scheduled-message-requests';

test('a message of two lines whose response was lost is found again, also if the site keeps the line ends of the form', async () => {
  const sendAt = '2026-07-01T03:00:00Z';
  const rows: ScheduledMessage[] = [];
  const http = {
    send: async () => new Response(),
    async json() {
      // The row is stored before the error, as when the site did its work and only the response
      // was lost.
      rows.push({
        id: 'saved',
        conversationId: 'c',
        parentId: null,
        content: '早安\r\n明天見',
        sendAt,
      } as ScheduledMessage);
      throw new TypeError('Failed to fetch');
    },
  } as unknown as HttpClient;

  // Each read gets a copy, so a list read before the request doesn't grow with it.
  const saved = await scheduleMessage(http, 'c', { content: '早安\n明天見', sendAt }, async () => [...rows]);
  expect([saved.id, rows.length]).toEqual(['saved', 1]);
});
