import { useInsertionEffect, useState } from 'react';
import { holdValue, type Holder } from './hold-value';

/**
 * Holds the value of the last render, for event handlers and callbacks. It must not be read while rendering. It is
 * updated before all other effects, so that event handlers never get an older value.
 */
export function useLatest<T>(value: T): Holder<T> {
  const [holder] = useState(() => holdValue(value));
  useInsertionEffect(() => holder.set(value));
  return holder;
}
