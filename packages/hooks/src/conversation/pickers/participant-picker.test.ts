/*
 * Checks the typed search of the participant picker against the practice site, with timers that
 * the tests move by hand. Each test opens its own picker, types or loads, passes the pause and
 * then looks at the list or at the requests that the site received.
 */
import { conversationEndpoints } from '@velmora/core/conversation/requests/conversation-endpoints';
import { rowsOf } from '@velmora/core/async/read';
import { createHandTimers } from '@velmora/test-kit/hand-timers';
import { openSite } from '@velmora/test-kit/site/open-site';
import { expect, test } from 'vitest';
import { createParticipantPicker } from './participant-picker';
import { SEARCH_DELAY_MS } from '../../form/typed-search';

async function openPicker() {
  const { site, http } = await openSite({ as: 'lin', seeds: ['conversation'] });
  const timers = createHandTimers();
  const picker = createParticipantPicker(http, timers);
  // A function, because the state spread into the result below is a snapshot that does not follow
  // later reads. The ids are sorted so that no test depends on the order of the response.
  const listed = () =>
    rowsOf(picker.getState().found)
      .map(({ id }) => id)
      .sort();
  const isLoading = () => picker.getState().loading;
  return { site, timers, listed, isLoading, ...picker.getState() };
}

test('people are read once after a pause in the typing, together with the selected ones', async () => {
  const { site, timers, listed, setQuery, keepSelected } = await openPicker();
  setQuery('陳');
  // One millisecond short of the pause, so the first text is replaced before it is read.
  await timers.pass(SEARCH_DELAY_MS - 1);
  setQuery('黃');
  keepSelected(['wu']);
  await timers.pass(SEARCH_DELAY_MS);

  await expect.poll(listed).toEqual(['huang', 'wu']);
  expect(site.askedFor(conversationEndpoints.employees)).toHaveLength(1);
});

test('the response to an earlier read is ignored once something else was typed', async () => {
  const { site, timers, listed, isLoading, load, setQuery } = await openPicker();
  const read = load([]);
  setQuery('黃');
  await read;
  // The older read has ended, but the typed text is still waiting, so it must not end the loading
  // state.
  expect(isLoading()).toBe(true);

  // Holding the first response makes it arrive after the newer one.
  const held = site.hold(conversationEndpoints.employees);
  const first = load([]);
  await held.arrived();
  setQuery('黃');
  await timers.pass(SEARCH_DELAY_MS);
  await expect.poll(listed).toEqual(['huang']);

  held.release();
  await first;
  expect(listed()).toEqual(['huang']);
});

test('if the dialog is closed during the pause, nothing is read', async () => {
  const { site, timers, setQuery, dispose } = await openPicker();
  setQuery('黃');
  dispose();
  await timers.pass(SEARCH_DELAY_MS);
  expect(site.askedFor(conversationEndpoints.employees)).toEqual([]);
});
