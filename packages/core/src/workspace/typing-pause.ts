import { systemTimers, type Timers } from '../time/timers';
import { isWordUnderWay } from '../web/keyboard/word-under-way';

/** The page's own clock. It looks the page's timers up at each call, so swapped ones reach it too. */
export const PAGE_TIMERS: Timers = systemTimers;

const WAIT_MS = 300;

/** Acts on a box's value only once the typing has paused, and no input method is still composing a word. */
export interface TypingPause<Value> {
  typed(value: Value): void;
  /** Drops the wait and its value. */
  stop(): void;
  /** Acts at once on the value that waits, if any. */
  flush(): void;
  /** The next act calls `next`. */
  callWith(next: (value: Value) => void): void;
}

export function createTypingPause<Value>(
  after: (value: Value) => void,
  { waitMs = WAIT_MS, timers = PAGE_TIMERS }: { waitMs?: number; timers?: Pick<Timers, 'after'> } = {},
): TypingPause<Value> {
  let act = after;
  // In an object, so that a value such as null still counts as typed.
  let waiting: { value: Value; takeBack(): void } | null = null;

  const stop = () => {
    waiting?.takeBack();
    waiting = null;
  };
  const flush = () => {
    const held = waiting;
    stop();
    if (held) act(held.value);
  };

  const wait = (value: Value) => {
    const takeBack = timers.after(waitMs, () => (isWordUnderWay() ? wait(value) : flush()));
    waiting = { value, takeBack };
  };

  return {
    typed(value) {
      stop();
      wait(value);
    },
    stop,
    flush,
    callWith(next) {
      act = next;
    },
  };
}
