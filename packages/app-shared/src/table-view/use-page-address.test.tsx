/*
 * Checks that a page's state and its address follow each other in both directions. `pageState`
 * stands in for the page: it keeps the picked views and the open row in a plain object and tells
 * listeners about changes. The test changes them with `choose` and `show`, and reads `state` to
 * see what the address did.
 */
import { createListeners } from '@velmora/core/async/listeners';
import type { AddressPick, AddressRow } from '@velmora/core/table-view/address-ports';
import { openHook } from '@velmora/test-kit/apps/open-hook';
import { expect, test } from 'vitest';
import { usePageAddress } from './use-page-address';

/** The picked view and the open row of a page that lists all views. */
function pageState() {
  const picks = createListeners<[readonly string[]]>();
  const rows = createListeners<[string | null]>();
  const state = { picked: [] as readonly string[], row: null as string | null, putAway: false };
  // The state is set before the listeners are told, so one that calls `pickedIds` gets the new
  // value.
  const choose = (picked: readonly string[]) => {
    state.picked = picked;
    picks.tell(picked);
  };
  const show = (row: string | null) => {
    state.row = row;
    rows.tell(row);
  };
  const pick: AddressPick = {
    pickedIds: () => state.picked,
    choose: (id) => choose(id === null ? [] : [id]),
    // Every id counts as listed, so no address leads to a missing view.
    lists: () => true,
    ensureLoaded: async () => {},
    subscribe: picks.on,
  };
  const row: AddressRow = {
    opened: () => state.row,
    open: (id) => (show(id), 'opened'),
    close: () => show(null),
    putAway: () => void (state.putAway = true),
    subscribe: rows.on,
  };
  return { state, pick, row, choose, show };
}

test('a page and its address follow each other until the page is left', async () => {
  const { state, pick, row, choose, show } = pageState();
  const { result, router, path } = await openHook(() => usePageAddress({ page: 'board', pick, row }), {
    at: '/board',
    memory: { 'board:lastView': '["a"]' },
    apps: { calendar: () => <main>行事曆</main> },
  });
  // The address names no view, so the remembered one is opened.
  await expect.poll(path).toBe('/board/a');
  await expect.poll(() => result.current.settling).toBe(false);

  choose(['書']);
  show('r1');
  await expect.poll(path).toBe(`/board/${encodeURIComponent('書')}/data/r1`);
  expect(result.current.homePath()).toBe(`/board/${encodeURIComponent('書')}`);

  // The view and the row each made a history entry: the first step back closes the row, the second
  // returns to `a`.
  await router.navigate(-1);
  await expect.poll(() => state.row).toBe(null);
  await router.navigate(-1);
  await expect.poll(() => state.picked).toEqual(['a']);

  await router.navigate('/calendar');
  await expect.poll(() => state.putAway).toBe(true);
  // After leaving, a new pick changes neither the address nor the remembered view.
  choose(['b']);
  expect([path(), localStorage.getItem('board:lastView')]).toEqual(['/calendar', '["a"]']);
});
