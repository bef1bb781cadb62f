import { createTypingPause, type TypingPause } from '@velmora/core/workspace/typing-pause';
import { useEffect, useState } from 'react';

/**
 * Calls `after` with the value of an input after a pause in the typing. The newest `after` is used. It is not called
 * after the input was unmounted. Later changes of `waitMs` are ignored.
 */
export function useTypingPause<Value>(after: (value: Value) => void, waitMs?: number): TypingPause<Value> {
  const [pause] = useState(() => createTypingPause(after, { waitMs }));
  useEffect(() => pause.callWith(after));
  useEffect(() => pause.stop, [pause]);
  return pause;
}
