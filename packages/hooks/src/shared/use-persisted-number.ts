/*
 * Keeps a number in React state and writes each saved value to local storage as text, which is
 * read only on the first render.
 */
import { useCallback, useState } from 'react';
import { readLocalText, writeLocalText } from './local-texts';

/** A number that is stored in the local storage. */
export function usePersistedNumber(
  key: string,
  defaultValue: number,
): [value: number, save: (next: number) => void] {
  const [value, setValue] = useState(() => {
    const kept = readLocalText(key);
    // NaN stands for a missing entry, so that it fails the finite check like unreadable text does.
    const number = kept === null ? Number.NaN : Number(kept);
    return Number.isFinite(number) ? number : defaultValue;
  });
  const save = useCallback(
    (next: number) => {
      setValue(next);
      writeLocalText(key, String(next));
    },
    [key],
  );
  return [value, save];
}
