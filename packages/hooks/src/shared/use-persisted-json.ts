import { useCallback, useState } from 'react';
import { readLocalText, writeLocalText } from './local-texts';

/** Converts the stored data into the value. Gets `undefined` if nothing is stored. */
export type StoredReader<Value> = (stored: unknown) => Value;

/** A value that is stored in the local storage as JSON. */
export function usePersistedJson<Value>(
  key: string,
  read: StoredReader<Value>,
): [value: Value, save: (next: Value) => void] {
  const [value, setValue] = useState(() => readStored(key, read));
  const save = useCallback(
    (next: Value) => {
      // Wrapped in a function, because React would call a value that is itself a function.
      setValue(() => next);
      writeLocalText(key, JSON.stringify(next));
    },
    [key],
  );
  return [value, save];
}

/** Reads the value under `key`. If it is not valid JSON or `read` throws, it counts as not stored. */
export function readStored<Value>(key: string, read: StoredReader<Value>): Value {
  const text = readLocalText(key);
  if (text === null) return read(undefined);
  try {
    return read(JSON.parse(text));
  } catch {
    return read(undefined);
  }
}
