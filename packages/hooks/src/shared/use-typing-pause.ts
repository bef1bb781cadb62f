import { createTypingPause, type TypingPause } from '@velmora/core/workspace/typing-pause';
import { useEffect, useState } from 'react';

/**
 * Acts on what a box holds once the typing has paused, with the `after` of the newest draw. A box that left the
 * page never acts. A later `waitMs` is not taken.
 */
export function useTypingPause<Value>(after: (value: Value) => void, waitMs?: number): TypingPause<Value> {
  const [pause] = useState(() => createTypingPause(after, { waitMs }));
  useEffect(() => pause.callWith(after));
  useEffect(() => pause.stop, [pause]);
  return pause;
}
