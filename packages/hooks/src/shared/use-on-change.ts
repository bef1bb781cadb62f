import { useEffect, useState } from 'react';
import { holdValue } from './hold-value';
import { useLatest } from './use-latest';

/** Calls `onChange` each time that the value of a draw is another than before, so never for the first one. */
export function useOnChange<Value extends string | boolean>(
  value: Value,
  onChange: (value: Value) => void,
): void {
  const latest = useLatest(onChange);
  const [last] = useState(() => holdValue(value));
  useEffect(() => {
    if (last.read() === value) return;
    last.take(value);
    latest.read()(value);
  }, [value, last, latest]);
}
