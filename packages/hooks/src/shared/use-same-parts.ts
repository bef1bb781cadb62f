import { replaceEqualDeep } from '@tanstack/react-query';
import { useState } from 'react';

/**
 * Returns the newest data, in which all parts with unchanged content keep their objects. So if a response changes one
 * value, only that one is drawn again.
 */
export function useSameParts<Data>(data: Data): Data {
  const [kept, setKept] = useState(() => data);
  const next: Data = replaceEqualDeep(kept, data);
  if (!Object.is(next, kept)) setKept(() => next);
  return next;
}
