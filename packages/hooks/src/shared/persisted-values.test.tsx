/*
 * Mounts the hooks that keep a flag, a number and a JSON value in `localStorage`, and compares
 * what they return with what is stored. The cases cover a missing entry, an unusable one and a
 * write that fails.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { renderHook } from 'vitest-browser-react';
import { usePersistedFlag } from './use-persisted-flag';
import { usePersistedJson } from './use-persisted-json';
import { usePersistedNumber } from './use-persisted-number';

afterEach(() => {
  vi.restoreAllMocks();
  // The tests share one storage, so entries left behind would become the stored values of the next
  // test.
  localStorage.clear();
});

test('a flag: the stored value is used, and the default is not written', async () => {
  const yes = vi.fn(() => true);
  const fresh = await renderHook(() => usePersistedFlag('new', yes));
  expect([fresh.result.current[0], localStorage.getItem('new')]).toEqual([true, null]);
  expect(yes).toHaveBeenCalledOnce();
  await fresh.act(() => fresh.result.current[1](false));
  // The flag is stored as `0` or `1`-style text, not as `false`.
  expect([fresh.result.current[0], localStorage.getItem('new')]).toEqual([false, '0']);
  localStorage.setItem('old', 'true');
  const kept = await renderHook(() => usePersistedFlag('old', yes));
  // The entry exists, so the default of true is not used, and the text `true` does not count as
  // set.
  expect(kept.result.current[0]).toBe(false);
});

// An empty text gives 0, as `Number('')` does, while `12px` and `Infinity` are no finite numbers
// and give the default 7.
test.each([
  ['', 0],
  [' 42 ', 42],
  ['1e3', 1000],
  ['12px', 7],
  ['Infinity', 7],
])('a stored number "%s" is read as %d', async (text, number) => {
  localStorage.setItem('width', text);
  const { result, act } = await renderHook(() => usePersistedNumber('width', 7));
  expect(result.current[0]).toBe(number);
  await act(() => result.current[1](257.5));
  expect([result.current[0], localStorage.getItem('width')]).toEqual([257.5, '257.5']);
});

test('a JSON value: an invalid one is replaced by the default, and one that cannot be stored is still shown', async () => {
  const read = (stored: unknown) => {
    if (stored === undefined) return ['a'];
    if (!Array.isArray(stored)) throw new Error('refused');
    return stored as string[];
  };
  for (const text of ['not json', '{}']) {
    localStorage.setItem('order', text);
    const { result } = await renderHook(() => usePersistedJson('order', read));
    expect(result.current[0]).toEqual(['a']);
  }
  // The method sits on the prototype; assigning to `localStorage.setItem` could store an entry
  // instead of replacing it.
  vi.spyOn(Storage.prototype, 'setItem').mockImplementation(() => {
    throw new DOMException('full', 'QuotaExceededError');
  });
  const { result, act } = await renderHook(() => usePersistedJson('order', read));
  await act(() => result.current[1](['b']));
  expect(result.current[0]).toEqual(['b']);
});
