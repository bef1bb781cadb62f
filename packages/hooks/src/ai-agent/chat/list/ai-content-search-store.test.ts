/*
 * Checks when the content search sends requests and which responses it accepts, by typing into a
 * real conversation list store that the search follows. The site, the timers and the connection
 * are moved by hand, so that a test can hold a response back, let a newer search overtake it or
 * cut the connection. `startSearch` starts the search with an empty box, which sends nothing.
 */
import { aiConversation } from '@velmora/test-kit/ai-agent/ai-records';
import { createHandSite, type HeldRequest, nextTurn } from '@velmora/test-kit/ai-agent/hand-site';
import { createHandConnectivity } from '@velmora/test-kit/hand-connectivity';
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { watchConsoleErrors } from '@velmora/test-kit/watch-console-errors';
import { expect, test } from 'vitest';
import { createAiContentSearchStore } from './ai-content-search-store';
import { createAiConversationListStore } from './ai-conversation-list-store';

function startSearch() {
  const [site, timers, connectivity] = [createHandSite(), createHandTimers(), createHandConnectivity()];
  const list = createAiConversationListStore({ currentUser: { id: 'me', name: '', avatarUrl: null } });
  const search = createAiContentSearchStore({ http: site.http, timers, connectivity }, list).getState;
  search().start();
  const { setSearch, setStatus } = list.getState();
  // Passes exactly the typing pause of 300 ms, so the request is due when this resolves.
  const type = (words: string) => (setSearch(words), timers.pass(300));
  const found = () => search().hits.map((hit) => hit.conversation.id);
  return { site, timers, connectivity, search, setSearch, setStatus, type, found };
}

/**
 * The extra turn lets the store take in the response before the test reads the hits.
 */
function answer(request: HeldRequest, ids: string[], meta = { current_page: 1, has_more: false }) {
  const data = ids.map((id) => ({ conversation: aiConversation(id), message: { id: 'm', excerpt: '' } }));
  request.answer({ data, meta });
  return nextTurn();
}

test('a search is sent after a pause in the typing, and again only if the words or the filter change', async () => {
  const { site, timers, search, setSearch, setStatus, type, found } = startSearch();
  // Each change restarts the pause. Almost 900 ms pass in total, but never 300 ms without typing,
  // so nothing is sent.
  for (const words of ['a', 'ab', 'abc']) {
    setSearch(words);
    await timers.pass(299);
  }
  expect([search().state, site.requests]).toEqual(['searching', []]);
  await timers.pass(1);
  await answer(await site.next(), ['A']);
  // The space at the end does not change the words that are searched for, so the hits stay and no
  // request follows.
  await type('abc ');
  await expect.poll(found).toEqual(['A']);

  // The old hits disappear at once, before the pause is over, because they belong to the other
  // filter.
  setStatus('archived');
  expect(found()).toEqual([]);
  await timers.pass(300);
  await nextTurn();
  expect(site.requests.map(({ line }) => line)).toEqual([
    'GET ~/search?query=abc&archived=0&page=1',
    'GET ~/search?query=abc&archived=1&page=1',
  ]);
});

test('the response of an older search is ignored', async () => {
  const { site, search, type, found } = startSearch();
  await type('a');
  await type('ab');
  const [older, newer] = [await site.next(), await site.next()];
  await answer(newer, ['B']);
  await answer(older, ['A']);
  expect(found()).toEqual(['B']);

  // The search for "abc" is already sent when the box is emptied, and its late response must not
  // bring hits back.
  await type('abc');
  await type('');
  await answer(await site.next(), ['C']);
  expect(search()).toMatchObject({ state: 'idle', words: null, hits: [] });
});

test('each page is requested once, a failure keeps the hits, and no conversation is listed twice', async () => {
  const { expectError } = watchConsoleErrors();
  const { site, search, type, found } = startSearch();
  await type('a');
  await answer(await site.next(), ['A'], { current_page: 1, has_more: true });
  // The second call finds `more` at "loading" and returns, so one request serves both.
  const more = [search().showMore(), search().showMore()];
  (await site.next()).fail();
  await Promise.all(more);
  expect([search().more, found(), search().needsRetry()]).toEqual(['failed', ['A'], true]);
  await expectError('searching AI conversation contents');

  // The first page was answered and only the next one failed, so the retry asks for page 2 again
  // and keeps A. That page repeats A, which stays listed once.
  const again = search().retryRead();
  await answer(await site.next(), ['A', 'B'], { current_page: 2, has_more: false });
  await again;
  expect([found(), site.requests.at(-1)?.line]).toEqual([
    ['A', 'B'],
    'GET ~/search?query=a&archived=0&page=2',
  ]);
});

test('nothing is sent offline; the search runs when the connection returns, unless the visit has ended', async () => {
  const { site, connectivity, search, type, found } = startSearch();
  connectivity.set(false);
  await type('a');
  expect([search().state, site.requests]).toEqual(['needs-connection', []]);

  connectivity.set(true);
  // A retry does not wait for the typing pause, so no time has to pass here.
  const again = search().retryRead();
  await answer(await site.next(), ['A']);
  await again;
  expect(found()).toEqual(['A']);

  connectivity.set(false);
  await type('ab');
  // The search for "ab" is still unanswered, but after the end of the visit it no longer asks for
  // a retry.
  search().dispose();
  expect(search().needsRetry()).toBe(false);
});
