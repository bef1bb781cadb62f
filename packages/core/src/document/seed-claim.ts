import { isRecord } from '../value/is-record';
import { systemTimers, type Timers } from '../time/timers';

export interface SeedClaimAnswer {
  claimed?: unknown;
  marked?: unknown;
  retry_after?: unknown;
}

export interface SeedClaim {
  /** This window won, and lands the body. */
  claimed: boolean;
  /** The body still waits to be landed. */
  marked: boolean;
  /** Seconds until another window's claim lapses. */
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
  /** Settles once this window has its first response. */
  settled: Promise<void>;
  stop(): void;
}

/** Of all windows that open a body written outside the editor, only one may land it. The site decides which. */
export function claimOutsideBody(
  claim: () => Promise<SeedClaim>,
  land: () => void,
  timers: Pick<Timers, 'after'> = systemTimers,
): OutsideBodyClaim {
  let isStopped = false;
  let cancelWait = () => {};

  async function ask(): Promise<void> {
    let answer: SeedClaim;
    try {
      answer = await claim();
    } catch (error) {
      return console.error('Failed to claim the seed of the body', error);
    }
    if (isStopped) return;
    if (answer.claimed) return land();
    // The window that holds the claim may go away without landing the body.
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
