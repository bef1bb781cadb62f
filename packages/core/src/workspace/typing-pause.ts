import { systemTimers, type Timers } from '../time/timers';
import { isComposing } from '../web/keyboard/word-composition';

/** Uses the page's timers at each call, so that tests can replace them. */
export const PAGE_TIMERS: Timers = systemTimers;

const WAIT_MS = 300;

/**
 * Waits until the person pauses while typing and no input method is composing a word. Then calls a function with the
 * last value.
 */
export interface TypingPause<Value> {
  typed(value: Value): void;
  /** Drops the waiting value. */
  stop(): void;
  /** Calls the function at once if a value is waiting. */
  flush(): void;
  /** Replaces the function. */
  callWith(next: (value: Value) => void): void;
}

export function createTypingPause<Value>(
  after: (value: Value) => void,
  { waitMs = WAIT_MS, timers = PAGE_TIMERS }: { waitMs?: number; timers?: Pick<Timers, 'after'> } = {},
): TypingPause<Value> {
  let act = after;
  // An object, so that a value such as null also counts as waiting.
  let waiting: { value: Value; cancelTimer(): void } | null = null;

  const stop = () => {
    waiting?.cancelTimer();
    waiting = null;
  };
  const flush = () => {
    const held = waiting;
    stop();
    if (held) act(held.value);
  };

  const wait = (value: Value) => {
    const cancelTimer = timers.after(waitMs, () => (isComposing() ? wait(value) : flush()));
    waiting = { value, cancelTimer };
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
