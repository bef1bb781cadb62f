import { useState } from 'react';

/** The state of a control in a test: its value, and a change handler that also passes each new value to `reported`. */
export function useReportedValue<Value>(
  start: Value,
  reported?: (value: Value) => void,
): [value: Value, change: (next: Value) => void] {
  const [value, setValue] = useState(start);
  return [
    value,
    (next) => {
      reported?.(next);
      setValue(next);
    },
  ];
}
