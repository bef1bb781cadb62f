import { replaceEqualDeep } from '@tanstack/react-query';
import { useState } from 'react';

/**
 * The newest data, in which every part that reads as before is still the same object. So a response that changed one
 * value draws that value alone.
 */
export function useSameParts<Data>(data: Data): Data {
  const [kept, setKept] = useState(() => data);
  const next: Data = replaceEqualDeep(kept, data);
  if (!Object.is(next, kept)) setKept(() => next);
  return next;
}
