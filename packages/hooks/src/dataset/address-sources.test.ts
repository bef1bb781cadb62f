import { expect, test } from 'vitest';
import { createStore } from 'zustand/vanilla';
import { addressRowOf } from '../table-view/address-row';
import { datasetAddressPickOf, openedOf } from './address-sources';

test('the address changes when the person selects a view, but not when the address has selected it', () => {
  const store = createStore(() => ({ id: null as string | null, selects: 0 }));
  const pick = datasetAddressPickOf(
    { store, show: (id) => store.setState({ id }) },
    { lists: () => true, ensureLoaded: () => Promise.resolve() },
    () => true,
  );
  const told: unknown[] = [];
  pick.subscribe((ids) => told.push(ids));
  pick.choose('v');
  store.setState({ selects: 1 });
  store.setState({ id: null, selects: 2 });
  expect(told).toEqual([['v'], []]);
});

test('the address contains the open row, unless it was created in another table', () => {
  const store = createStore(() => ({ openRowId: null as string | null, createdElsewhere: false, key: 0 }));
  const row = addressRowOf(store, openedOf, { open: () => 'opened', close: () => {} });
  const told: unknown[] = [];
  row.subscribe((id) => told.push(id));
  store.setState({ openRowId: 'a' });
  store.setState({ key: 1 });
  store.setState({ openRowId: 'b', createdElsewhere: true });
  expect(told).toEqual(['a', null]);
  expect(row.opened()).toBeNull();
});
