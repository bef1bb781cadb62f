import { useEffect, useState } from 'react';
import { holdValue } from '../shared/hold-value';
import { useLatest } from '../shared/use-latest';

/** Calls `readAgain` each time that the key changes. The first read is the screen's own. */
export function useReadAgainOn(key: string, readAgain: () => void): void {
  const latest = useLatest(readAgain);
  const [last] = useState(() => holdValue(key));
  useEffect(() => {
    if (last.read() === key) return;
    last.take(key);
    latest.read()();
  }, [key, last, latest]);
}
