import { logError } from '../http/log-error';
import { isRecord } from '../value/is-record';
import { systemTimers, type Timers } from '../time/timers';

export interface SeedClaimAnswer {
  claimed?: unknown;
  marked?: unknown;
  retry_after?: unknown;
}

export interface SeedClaim {
  /** True if this window may insert the body. */
  claimed: boolean;
  /** True if the body still has to be inserted. */
  marked: boolean;
  /** Seconds until the claim of another window expires. */
  retryAfter: number | null;
}

export function seedClaimAnswerOf(answer: unknown): SeedClaimAnswer {
  if (!isRecord(answer)) return {};
  return Object.fromEntries(
    Object.entries(answer).filter(([key]) => ['claimed', 'marked', 'retry_after'].includes(key)),
  );
}

export function seedClaimOf({ claimed, marked, retry_after: retryAfter }: SeedClaimAnswer): SeedClaim {
  return {
    claimed: claimed === true,
    marked: marked === true,
    retryAfter: typeof retryAfter === 'number' ? retryAfter : null,
  };
}

export interface OutsideBodyClaim {
  /** Resolves when the first request has ended. */
  settled: Promise<void>;
  stop(): void;
}

/**
 * A body that was written outside the editor must be inserted into the log by exactly one of the windows that show it.
 * This asks the site whether this window may do it, and calls `apply` if it may.
 */
export function claimOutsideBody(
  claim: () => Promise<SeedClaim>,
  apply: () => void,
  timers: Pick<Timers, 'after'> = systemTimers,
): OutsideBodyClaim {
  let isStopped = false;
  let cancelWait = () => {};

  async function ask(): Promise<void> {
    let answer: SeedClaim;
    try {
      answer = await claim();
    } catch (error) {
      return logError('Failed to claim the seed of the body', error);
    }
    if (isStopped) return;
    if (answer.claimed) return apply();
    // The other window may be closed before it has inserted the body.
    if (answer.marked && answer.retryAfter !== null)
      cancelWait = timers.after(answer.retryAfter * 1000, () => void ask());
  }

  return {
    settled: ask(),
    stop() {
      isStopped = true;
      cancelWait();
    },
  };
}
