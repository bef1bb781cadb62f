/*
 * Tests the search store with reads and timers that are moved by hand, so each test decides when a
 * response arrives and when the typing pause ends. Covered are the pause, outdated responses, a
 * failed read and closing.
 */
import type { KnowledgeOffer } from '@velmora/core/ai-agent/settings/knowledge/knowledge-pages';
import { handCalls } from '@velmora/test-kit/hand-calls';
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { expect, test } from 'vitest';
import { createKnowledgeOfferSearch } from './knowledge-offer-search';

const offer = { pages: [{ id: 'a', title: '', place: null, estimated_tokens: 1 }], capped: true, cap: 50 };

function open() {
  const read = handCalls<[string], KnowledgeOffer>();
  const timers = createHandTimers();
  const store = createKnowledgeOfferSearch({ read, timers });
  return {
    read,
    timers,
    state: () => store.getState(),
    searches: () => read.calls.map(({ args }) => args[0]),
  };
}

test('fast typing sends one search, and only the newest response is shown', async () => {
  const { read, timers, state, searches } = open();
  state().listNow();
  state().type('a');
  await timers.pass(299);
  // Typed 1 ms before the pause ends, so the pause starts again and 'a' is not sent.
  state().type(' ab ');
  // This answers the first listing, which the typing has made outdated, so `pages` must stay
  // empty.
  await read.at(0).answer(offer);
  expect(state()).toMatchObject({ query: ' ab ', pages: [], loading: true });
  await timers.pass(300);
  await read.at(1).answer(offer);
  expect(state()).toMatchObject({ ...offer, loading: false });

  state().type('c');
  // Searches 'c' at once and ends the pause, so the next 300 ms add no second 'c'.
  state().listNow();
  await timers.pass(300);
  await read.at(2).fail();
  expect(state()).toMatchObject({ pages: [], capped: false, loading: false, failed: true });
  expect(searches()).toEqual(['', 'ab', 'c']);
});

test('after the dialog has closed, nothing is sent and responses are ignored', async () => {
  const { read, timers, state, searches } = open();
  state().listNow();
  state().dispose();
  await read.at(0).answer(offer);
  state().type('a');
  // Here a pause is waiting instead of a read, and it must end without a search.
  state().dispose();
  await timers.pass(300);
  expect([state().pages, searches()]).toEqual([[], ['']]);
});
