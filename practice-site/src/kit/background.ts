import { setImmediate, setTimeout } from 'node:timers/promises';

/** Work that outlives a request. It ends with the site, and what it throws fails the test. */
export interface Background {
  /** Aborted when the site closes. */
  closing: AbortSignal;
  /**
   * Starts work without waiting for it. An abort is not counted as a fault. What it writes and sends counts at once,
   * and stays even if the request that started it is refused.
   */
  run(work: () => unknown): void;
  /** Runs work after a real delay. Returns the function that cancels it. */
  after(ms: number, work: () => unknown): () => void;
  /**
   * A delay that only makes things look real, such as the one between the words of an answer. Tests skip it.
   * Rejects when the site closes or the signal aborts.
   */
  pause(ms: number, signal?: AbortSignal): Promise<void>;
}

export interface BackgroundParts {
  closing: AbortSignal;
  pace(): number;
  /** Runs work outside the request that starts it, which may still be refused. */
  outsideRequest<Result>(work: () => Result): Result;
  onFault(error: unknown): void;
}

/** Node runs a timer with a longer delay at once. */
const LONGEST_DELAY_MS = 2 ** 31 - 1;

export function createBackground({ closing, pace, outsideRequest, onFault }: BackgroundParts): Background {
  const run = (work: () => unknown) => {
    outsideRequest(async () => work()).catch((error: unknown) => isAbort(error) || onFault(error));
  };
  const untilClosing = (signal?: AbortSignal) => ({
    signal: signal ? AbortSignal.any([closing, signal]) : closing,
  });

  return {
    closing,
    run,
    after(ms, work) {
      const cancel = new AbortController();
      const options = untilClosing(cancel.signal);
      run(async () => {
        let left = Math.max(ms, 0);
        for (; left > LONGEST_DELAY_MS; left -= LONGEST_DELAY_MS)
          await setTimeout(LONGEST_DELAY_MS, undefined, options);
        await setTimeout(left, undefined, options);
        await work();
      });
      return () => cancel.abort();
    },
    pause: (ms, signal) =>
      pace() === 0
        ? setImmediate(undefined, untilClosing(signal))
        : setTimeout(ms * pace(), undefined, untilClosing(signal)),
  };
}

export const isAbort = (error: unknown) => error instanceof Error && error.name === 'AbortError';
