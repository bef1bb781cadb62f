/*
 * Checks what the request functions send and how they report failures. In most tests a hand-driven
 * site holds the requests: the test takes them one at a time with `next()`, answers each with
 * chosen data or a failure, and then compares the outcomes. The last test uses its own `fetch` and
 * hand-driven timers instead, because it needs a response that never comes.
 */
import { aiConversation, aiPrompt } from '@velmora/test-kit/ai-agent/ai-records';
import { createHandSite } from '@velmora/test-kit/ai-agent/hand-site';
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { afterEach, expect, test, vi } from 'vitest';
import { isTheDefaultEnvironment, readDefaultEnvironment } from '../environments/default-environment';
import { createHttpClient } from '../../http/http-client';
import { ANSWER_WITHIN_MS } from '../../http/send-write';
import { readAiConversation, searchAiConversationContents } from './ai-conversation-requests';
import {
  answerTaskToolApproval,
  saveTaskMessage,
  saveTaskModelChoice,
  saveTaskEnvironment,
  stopTaskWork,
} from './task-requests';

// Some tests replace `console.error`. Without this, the replacement would stay in place for the
// tests after them.
afterEach(() => vi.restoreAllMocks());

test('a conversation keeps its AI fields, and a site that is down is not mistaken for a missing conversation', async () => {
  const logged = vi.spyOn(console, 'error').mockImplementation(() => {});
  const site = createHandSite();
  const task = aiConversation('A', { mode: 'task', work_folder_id: 'folder' });
  // The numbers only set how many reads start. `Promise.all` keeps the order of the calls, so each
  // result below lines up with the answer at the same position.
  const reads = Promise.all([1, 2, 3, 4].map(() => readAiConversation(site.http, 'A')));
  (await site.next()).answer({ data: task });
  (await site.next()).fail();
  (await site.next()).answer({}, 404);
  (await site.next()).answer({}, 500);

  expect(await reads).toEqual([task, 'needs-connection', null, 'needs-connection']);
  // Of the three failures only the 500 is logged. The 404 and the failed connection are expected
  // cases, which `readAiConversation` leaves out of the log.
  expect(logged).toHaveBeenCalledOnce();
});

test("the site's error message is only returned for a 422", async () => {
  vi.spyOn(console, 'error').mockImplementation(() => {});
  const site = createHandSite();
  const outcomes = Promise.all([1, 2].map(() => stopTaskWork(site.http, 'A')));
  (await site.next()).answer({ message: '太長了' }, 422);
  // This answer has a message too, but the refusal expected for it is null, so "Server Error" must
  // not reach the person.
  (await site.next()).answer({ message: 'Server Error' }, 500);

  expect(await outcomes).toEqual([
    { ok: false, refusal: '太長了' },
    { ok: false, refusal: null },
  ]);
});

test('requests contain exactly the given fields, and the changes of one conversation are sent in order', async () => {
  const site = createHandSite();
  const { http } = site;
  const search = searchAiConversationContents(http, { query: 'a b&', archived: true, page: 2 });
  const saved = saveTaskMessage(http, 'A', {
    content: '嗨',
    clientId: 'c',
    timeZone: 'UTC',
    assetIds: ['1', '2'],
  });
  // These outcomes are not awaited, because the test only looks at the requests that they cause.
  void saveTaskModelChoice(http, 'A', { thinking_level: 'mid' });
  void saveTaskEnvironment(http, 'A', null);
  void answerTaskToolApproval(http, 'A', 'r', { decision: 'reject' }, async () => false);
  // The answers follow the order in which the requests reach the site, not the order of the calls:
  // the search, the approval, the message, then the model. The approval is called last but comes
  // second.
  (await site.next()).answer({ data: [], meta: { current_page: 2, has_more: true } });
  (await site.next()).answer({});
  (await site.next()).answer({ data: aiPrompt('c') });
  // The model change fails here, and the Environment change must still be sent after it. One
  // failure does not block the later changes of the conversation.
  (await site.next()).answer({}, 500);
  // A message and two changes of one conversation are sent one after the other. An approval does not wait for them.
  await site.next();

  // A request with a JSON body is compared by that body, and any other by its form text. The null
  // of the Environment change must appear in its body, since it is what removes the Environment.
  expect(
    site.requests.map(({ line, form, json }) => [line, json ?? new URLSearchParams(form).toString()]),
  ).toEqual([
    ['GET ~/search?query=a+b%26&archived=1&page=2', ''],
    ['POST ~/A/messages/r/tool-approval', { decision: 'reject' }],
    ['POST ~/A/messages', 'content=%E5%97%A8&client_id=c&time_zone=UTC&asset_ids%5B%5D=1&asset_ids%5B%5D=2'],
    ['PUT ~/A', { thinking_level: 'mid' }],
    ['PUT ~/A', { work_folder_id: null }],
  ]);
  expect(await search).toEqual({ hits: [], page: 2, hasMore: true });
  expect(await saved).toEqual({ ok: true, value: aiPrompt('c') });
});

test('simultaneous reads of the Default Environment share one request, and a later read sends another', async () => {
  const site = createHandSite();
  const folder = { computerKey: 'k', path: '/home', name: '預設環境' };
  const parts = { http: site.http, folderPicking: { defaultFolder: async () => folder } };
  const found = { id: 'default', name: '預設環境' };
  const namesake = { id: 'other', name: '預設環境' };
  // Both Environments have the same name, so only the id can tell them apart. Before a read the
  // name is enough for a match. After it, "other" no longer matches the found id "default".
  expect(isTheDefaultEnvironment(parts, namesake)).toBe(true);

  const reads = Promise.all([readDefaultEnvironment(parts), readDefaultEnvironment(parts)]);
  (await site.next()).answer({ data: found });
  expect(await reads).toEqual([found, found]);
  expect(isTheDefaultEnvironment(parts, namesake)).toBe(false);

  // The first two reads have ended, so this one cannot share their request. The total is therefore
  // two requests for three reads.
  void readDefaultEnvironment(parts);
  await site.next();
  expect(site.requests).toHaveLength(2);
});

test('the Default Environment is also found if the first request gets no response', async () => {
  const found = { id: 'default', name: '預設環境' };
  // The first promise never settles, so only the time limit can end the first attempt. The second
  // attempt gets the real answer.
  const responses = [new Promise<never>(() => {}), Response.json({ data: found })];
  const http = createHttpClient({
    baseUrl: '',
    tokens: { token: () => null, ensure: async () => null },
    fetch: async () => responses.shift()!,
  });
  const timers = createHandTimers();
  const folder = { computerKey: 'k', path: '/home', name: found.name };
  const read = readDefaultEnvironment({
    http: { ...http, timers },
    folderPicking: { defaultFolder: async () => folder },
  });
  // Moves the hand-driven clock past the limit for an answer, so the test does not wait in real
  // time.
  await timers.pass(2 * ANSWER_WITHIN_MS);
  expect(await read).toEqual(found);
});
