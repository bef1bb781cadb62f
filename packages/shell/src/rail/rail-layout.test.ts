/*
 * Checks the store of the rail with a fake storage and a media query that the tests can switch.
 * They follow the expanded state, the stored value and the inset that apps are told about.
 */
import { expect, test } from 'vitest';
import { railInsetOf } from '../services/rail-inset';
import { createRailLayoutStore, RAIL_EXPANDED_KEY } from './rail-layout';

function setUp({ isDesktop, kept = null }: { isDesktop: boolean; kept?: string | null }) {
  const storage = new Map(kept === null ? [] : [[RAIL_EXPANDED_KEY, kept]]);
  // Does nothing until the store registers its listener, which then receives each simulated
  // resize.
  let handle = (_change: { matches: boolean }) => {};
  const layout = createRailLayoutStore({
    storage: () => ({
      getItem: (key) => storage.get(key) ?? null,
      setItem: (key, value) => void storage.set(key, value),
    }),
    matchMedia: () => ({
      matches: isDesktop,
      addEventListener(_type, listener) {
        handle = listener;
      },
    }),
  });
  const insets: number[] = [];
  // Records changes only. The width at the start is not in the list.
  railInsetOf(layout).subscribe((width) => insets.push(width));
  return {
    ...layout.getState(),
    // Reads afresh, because the values spread above are a snapshot from the start.
    state: () => layout.getState(),
    kept: () => storage.get(RAIL_EXPANDED_KEY),
    insets,
    resize: (matches: boolean) => handle({ matches }),
  };
}

test('the width on a desktop is stored, and apps are only told about widths that change', () => {
  const { toggle, closePhone, state, kept, insets } = setUp({ isDesktop: true, kept: '1' });
  expect(state()).toMatchObject({ expanded: true, contentInset: 176 });
  toggle();
  expect(kept()).toBe('0');
  // There is no phone rail to close on a desktop, so this adds no width to the list.
  closePhone();
  toggle();
  expect(kept()).toBe('1');
  expect(insets).toEqual([48, 176]);
});

test('on a phone the rail opens over the page, nothing is stored, and a wider window gets the stored width again', () => {
  const { toggle, state, kept, insets, resize } = setUp({ isDesktop: false, kept: 'true' });
  toggle();
  // The open rail lies over the page, so the inset stays at 48 and apps hear nothing.
  expect(state()).toMatchObject({ expanded: true, contentInset: 48 });
  expect(kept()).toBe('true');
  expect(insets).toEqual([]);

  // Only "1" means that the rail is expanded, so the stored "true" counts as collapsed.
  resize(true);
  expect(state()).toMatchObject({ expanded: false, contentInset: 48, phoneExpanded: false });
  toggle();
  resize(false);
  expect(state().expanded).toBe(false);
  resize(true);
  expect(state().expanded).toBe(true);
  // Expanding on the desktop gives 176, the phone goes back to 48, and the desktop returns to its
  // stored 176.
  expect(insets).toEqual([176, 48, 176]);
});

test('the rail works in a page that cannot store anything', () => {
  // Throws on access to the storage itself, before anything is read or written.
  const refuse = () => {
    throw new Error('denied');
  };
  const layout = createRailLayoutStore({
    storage: refuse,
    matchMedia: () => ({ matches: true, addEventListener() {} }),
  });
  layout.getState().toggle();
  expect(layout.getState().expanded).toBe(true);
});
