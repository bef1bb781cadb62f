import { useCallback, useState } from 'react';
import { readLocalText, writeLocalText } from './local-texts';

/** Turns what was kept into the value, and `undefined` into the value where nothing was. */
export type StoredReader<Value> = (stored: unknown) => Value;

/** One whole value kept in the page's local storage as JSON. */
export function usePersistedJson<Value>(
  key: string,
  read: StoredReader<Value>,
): [value: Value, save: (next: Value) => void] {
  const [value, setValue] = useState(() => readStored(key, read));
  const save = useCallback(
    (next: Value) => {
      // Wrapped in a function, because a value that is itself a function would be called.
      setValue(() => next);
      writeLocalText(key, JSON.stringify(next));
    },
    [key],
  );
  return [value, save];
}

/** What is kept under `key`; a text that is no JSON, or that `read` refuses, counts as nothing kept. */
export function readStored<Value>(key: string, read: StoredReader<Value>): Value {
  const text = readLocalText(key);
  if (text === null) return read(undefined);
  try {
    return read(JSON.parse(text));
  } catch {
    return read(undefined);
  }
}
