import { useInsertionEffect, useState } from 'react';
import { holdValue, type Holder } from './hold-value';

/**
 * Holds the value of the last draw that reached the page, for event handlers and callbacks; never read it
 * while drawing. It is taken before any other effect of that draw, so no event finds an older one.
 */
export function useLatest<T>(value: T): Holder<T> {
  const [holder] = useState(() => holdValue(value));
  useInsertionEffect(() => holder.take(value));
  return holder;
}
