import { useEffect, useState } from 'react';
import { holdValue } from './hold-value';
import { useLatest } from './use-latest';

/** Calls `onChange` when the value differs from that of the previous render. Not called for the first render. */
export function useOnChange<Value extends string | boolean>(
  value: Value,
  onChange: (value: Value) => void,
): void {
  const latest = useLatest(onChange);
  const [last] = useState(() => holdValue(value));
  useEffect(() => {
    if (last.read() === value) return;
    last.set(value);
    latest.read()(value);
  }, [value, last, latest]);
}
