/*
 * Drives the theme store through a fake page whose storage, system setting and root element are
 * plain values. Calls to the store go in one way, and changes of the system or of another page
 * come in through the listeners that the store registered. Each check compares the chosen mode
 * with what the root element shows.
 */
import { expect, test, vi } from 'vitest';
import { createThemeStore } from './theme-store';

function page(saved: Record<string, string> = {}, systemIsDark = false) {
  const storage = new Map(Object.entries(saved));
  // The listeners are kept beside the setting so that turnSystem can change the value first and
  // then notify, as a browser does.
  const dark = { matches: systemIsDark, changed: [] as (() => void)[] };
  const otherPages: ((event: { key: string; newValue: string | null }) => void)[] = [];
  const root = { classes: new Set<string>(), dataset: {} as DOMStringMap };
  const writes = vi.fn((key: string, value: string) => void storage.set(key, value));
  const store = createThemeStore({
    storage: () => ({ getItem: (key) => storage.get(key) ?? null, setItem: writes }),
    // Copies the setting at the time of the call, so the store sees a change only because it
    // queries again whenever it applies a mode.
    matchMedia: () => ({
      matches: dark.matches,
      addEventListener: (_: string, listener: unknown) => void dark.changed.push(listener as () => void),
    }),
    addStorageListener: (listener) => void otherPages.push(listener),
    root: () => ({
      classList: {
        toggle: (name: string, on: boolean) => (on ? root.classes.add(name) : root.classes.delete(name)),
      } as unknown as DOMTokenList,
      dataset: root.dataset,
    }),
  });
  return {
    store,
    storage,
    writes,
    /** The chosen mode, and the theme that the page shows. */
    shown: () => [store.getState().mode, root.classes.has('dark'), root.dataset.colorScheme],
    turnSystem(to: boolean) {
      dark.matches = to;
      for (const changed of dark.changed) changed();
    },
    otherPageWrites: (newValue: string | null, key = 'theme-mode') =>
      otherPages.forEach((listener) => listener({ key, newValue })),
    listeners: () => [dark.changed.length, otherPages.length],
  };
}

test('the theme is read from the shared key, else from the keys of older versions, else from the system, even if nothing can be stored', () => {
  // "blue" is no theme mode, so it is passed over, the mode stays "system" and nothing is written
  // back.
  const none = page({ 'theme-mode': 'blue' }, true);
  none.store.getState().initTheme();
  expect(none.shown()).toEqual(['system', true, 'dark']);
  expect(none.writes).not.toHaveBeenCalled();

  // The calendar's value wins over the home value because its key is tried earlier; "{}" is
  // skipped as invalid. The result is then copied to the shared key.
  const legacy = page({
    'document-theme-mode': '{}',
    'calendar-theme-mode': 'dark',
    'home-theme-mode': 'light',
  });
  legacy.store.getState().initTheme();
  expect(legacy.shown()).toEqual(['dark', true, 'dark']);
  expect(legacy.storage.get('theme-mode')).toBe('dark');

  const full = page({ 'chat-theme-mode': 'dark' });
  // From here each write throws, yet reading the old key and applying a theme must still work.
  full.writes.mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError');
  });
  full.store.getState().initTheme();
  expect(full.shown()).toEqual(['dark', true, 'dark']);
  full.store.getState().setTheme('light');
  expect(full.shown()).toEqual(['light', false, 'light']);

  const both = page({ 'theme-mode': 'light', 'chat-theme-mode': 'dark' }, true);
  both.store.getState().initTheme();
  expect(both.shown()).toEqual(['light', false, 'light']);
});

test('the page follows the system only in the mode "system", but always follows other pages', () => {
  const { store, shown, turnSystem, otherPageWrites, writes, listeners } = page();
  store.getState().initTheme();
  // A second start must not register the listeners again, hence one of each below.
  store.getState().initTheme();
  expect(listeners()).toEqual([1, 1]);

  turnSystem(true);
  expect(shown()).toEqual(['system', true, 'dark']);
  store.getState().setTheme('light');
  // The system goes light and dark again while the mode is "light"; the dark end state must not
  // reach the page.
  turnSystem(false);
  turnSystem(true);
  expect(shown()).toEqual(['light', false, 'light']);

  writes.mockClear();
  otherPageWrites('dark');
  expect(shown()).toEqual(['dark', true, 'dark']);
  // Null means that the key was removed. Neither that nor a change to a different key may alter
  // the theme.
  otherPageWrites(null);
  otherPageWrites('light', 'another-key');
  expect(shown()).toEqual(['dark', true, 'dark']);
  // The other page has already stored its choice, so following it must not write again.
  expect(writes).not.toHaveBeenCalled();
});
