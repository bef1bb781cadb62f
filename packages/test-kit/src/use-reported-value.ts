import { useState } from 'react';

/** The value that a control's owner holds, and the handler that tells the test of each change. */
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
