import { doublingWaitMs } from '../time/doubling-wait';
import { systemTimers, type Timers } from '../time/timers';
import { failureOf, responseWasLost } from './request-failures';

/** The responses of a site that is busy or restarting. */
const BUSY_STATUSES = [429, 503];

interface UntilAnsweredOptions {
  /** `Infinity` is for work that nobody waits for. It is also repeated if the site is busy or restarting. */
  tries?: number;
  timers?: Pick<Timers, 'after'>;
  /** No further try is made once this is aborted. */
  signal?: AbortSignal;
}

/**
 * Repeats a request whose response was lost. Only use this for a request that can be received several times without
 * harm.
 */
export async function untilAnswered<Answer>(
  request: () => Promise<Answer>,
  { tries = 4, timers = systemTimers, signal }: UntilAnsweredOptions = {},
): Promise<Answer> {
  const mayRepeat = (error: unknown) =>
    responseWasLost(error) || (tries === Infinity && BUSY_STATUSES.includes(failureOf(error)?.status ?? 0));
  for (let failures = 1; ; failures += 1) {
    try {
      return await request();
    } catch (error) {
      if (failures >= tries || signal?.aborted || !mayRepeat(error)) throw error;
    }
    await new Promise<void>((resolve) => void timers.after(doublingWaitMs(failures), resolve));
  }
}
