import type { RequestAnswer } from '@velmora/core/platform/signed-request';

type Result = Readonly<Record<string, unknown>>;

export const done = (result: Result): RequestAnswer => ({ outcome: 'done', result });

/** Nothing was done, for the reason named. */
export const refused = (reason: string, result?: Result): RequestAnswer => ({
  outcome: 'refused',
  reason,
  ...(result && { result }),
});

/** The work was begun, and stopped or went wrong. */
export const failed = (reason: string, result?: Result): RequestAnswer => ({
  outcome: 'failed',
  reason,
  ...(result && { result }),
});

export const CANCELLED = failed('cancelled');

/** The answer to a failure that no reason word names. */
export const failedWith = (error: unknown): RequestAnswer => ({
  outcome: 'failed',
  result: { message: error instanceof Error ? error.message : String(error) },
});
