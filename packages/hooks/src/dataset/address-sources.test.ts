/*
 * Checks with a bare store that listeners hear of a change of `selects`, and not of a changed `id`
 * alone.
 */
import { expect, test } from 'vitest';
import { createStore } from 'zustand/vanilla';
import { datasetAddressPickOf } from './address-sources';

test('the address changes when the person selects a view, but not when the address has selected it', () => {
  const store = createStore(() => ({ id: null as string | null, selects: 0 }));
  const pick = datasetAddressPickOf(
    { store, show: (id) => store.setState({ id }) },
    { lists: () => true, ensureLoaded: () => Promise.resolve() },
  );
  const told: unknown[] = [];
  pick.subscribe((ids) => told.push(ids));
  // Sets `id` to 'v' and leaves `selects` at 0, so the listener hears nothing.
  pick.choose('v');
  store.setState({ selects: 1 });
  store.setState({ id: null, selects: 2 });
  expect(told).toEqual([['v'], []]);
});
