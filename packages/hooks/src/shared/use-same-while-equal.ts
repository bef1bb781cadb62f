import { useState } from 'react';

/**
 * Returns the same object as long as its properties have the same values, even if the caller creates a new one at each
 * render. `isSame` can compare it in another way.
 */
export function useSameWhileEqual<Value>(
  value: Value,
  isSame: (kept: Value, value: Value) => boolean = isEqual,
): Value {
  const [kept, setKept] = useState(() => value);
  if (isSame(kept, value)) return kept;
  setKept(() => value);
  return value;
}

function isEqual(a: unknown, b: unknown): boolean {
  if (Object.is(a, b)) return true;
  if (typeof a !== 'object' || typeof b !== 'object' || !a || !b) return false;
  const [inA, inB] = [Object.entries(a), Object.entries(b)];
  return inA.length === inB.length && inA.every(([key, held]) => Object.is(held, Reflect.get(b, key)));
}
