/*
 * Types into the search with hand-driven timers and records the words each read would send.
 */
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { expect, test } from 'vitest';
import { createRowSearch } from './row-search';

test('the rows are read after a pause in the typing, if the words have changed', async () => {
  const timers = createHandTimers();
  const sent: string[] = [];
  // `forRead` is declared below, but `read` first runs after a pause.
  const search = createRowSearch({ read: () => sent.push(forRead()), timers });
  const { typed, clear, forRead } = search.getState();

  for (const words of ['潮', '潮間', '潮間帶 ']) typed(words);
  expect([search.getState().term, forRead()]).toEqual(['潮間帶 ', '']);
  await timers.pass(1000);
  // The searched words were trimmed, so losing the trailing space sends nothing.
  typed('潮間帶');
  await timers.pass(1000);
  expect(sent).toEqual(['潮間帶']);

  // Another view begins without a search. Words that were not searched yet are dropped too.
  typed('燈塔');
  clear();
  // Without the stop in `clear`, 燈塔 would be sent here.
  await timers.pass(1000);
  expect({ sent: sent.length, term: search.getState().term, forRead: forRead() }).toEqual({
    sent: 1,
    term: '',
    forRead: '',
  });
});
