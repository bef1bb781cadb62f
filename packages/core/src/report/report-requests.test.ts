/*
 * Runs the report functions against a practice site started afresh for each test, through a client
 * signed in as one person. The first test follows real reports into the site's table, and the
 * second replaces the site's responses to reach the default words and the rejections.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { startPracticeSite, type PracticeSite } from '../../../../practice-site/src/practice-site';
import { createHttpClient } from '../http/http-client';
import {
  reportMessage,
  reportSharedSkillTemplate,
  reportSharedTemplate,
  reportViewTemplate,
} from './report-requests';

let site: PracticeSite;
beforeEach(async () => {
  site = await startPracticeSite({ seeds: ['conversation'] });
});
afterEach(() => site.close());

function openClient() {
  const { access_token: token } = site.tokens.signIn('lin');
  return createHttpClient({
    baseUrl: site.address,
    tokens: { token: () => token, ensure: async () => token },
    fetch,
  });
}

test('each kind of content has its own address, and a second report returns that the first one is still open', async () => {
  const http = openClient();
  // Copies a message from another sender under a fixed id, so that the stored address can be
  // predicted.
  site.tables.chat_messages.put({ ...site.tables.chat_messages.find({ sender_id: 'chen' })!, id: 'm1' });
  const body = { reason: 'spam', note: ' 廣告 ' } as const;
  const thanks = { kind: 'received', words: '謝謝你告訴我們，我們會在 24 小時內處理。' };
  expect(await reportMessage(http, 'm1', body)).toEqual(thanks);
  expect(await reportMessage(http, 'm1', body)).toEqual({
    kind: 'already',
    words: '你已經檢舉過，我們正在處理。',
  });
  expect(await reportSharedTemplate(http, 'a/b c', body)).toEqual(thanks);
  expect(await reportSharedSkillTemplate(http, 's1', { reason: 'other', note: '  ' })).toEqual(thanks);
  expect(await reportViewTemplate(http, 'calendar', 'v1', body)).toEqual(thanks);
  // Five reports leave four rows, because the repeated one adds none. The slash in `a/b c` is
  // encoded and cannot split the path. A note of only spaces becomes null, while other notes keep
  // their outer spaces.
  expect(site.tables.contentReports.all().map(({ content, note }) => [content, note])).toEqual([
    ['/api/message/messages/m1/report', ' 廣告 '],
    ['/ai-agent/api/shared-templates/a%2Fb%20c/report', ' 廣告 '],
    ['/ai-agent/api/shared-skill-templates/s1/report', null],
    ['/custom-data/api/calendar-views/templates/v1/report', ' 廣告 '],
  ]);
});

test('an empty response gets a default message, and a failure is reported as such', async () => {
  const http = openClient();
  const report = () => reportMessage(http, 'm2', { reason: 'hate', note: null });
  // The 204 has no text to parse, and the other two have no usable message, so all end at the
  // default words.
  const answers = [{ status: 204 }, { body: {} }, { body: { message: null } }];
  const words = '已收到檢舉，我們會在 24 小時內處理。';
  for (const answer of answers) site.disturb({ answer, times: 1 });
  expect([await report(), await report(), await report()]).toEqual(
    Array(3).fill({ kind: 'received', words }),
  );
  // Without `times`, this response stays until `mend` is called.
  const mend = site.disturb({ answer: { text: 'oops' } });
  await expect(report()).rejects.toThrow(SyntaxError);
  mend();
  site.disturb({ answer: { status: 500 }, times: 1 });
  // Only a 409 is turned into an answer; other statuses reach the caller.
  await expect(report()).rejects.toMatchObject({ status: 500 });
});
