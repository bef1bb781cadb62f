import type { RequestAnswer } from '@velmora/core/platform/signed-request';

type Result = Readonly<Record<string, unknown>>;

export const done = (result: Result): RequestAnswer => ({ outcome: 'done', result });

/** The answer if nothing was done, with the reason. */
export const refused = (reason: string, result?: Result): RequestAnswer => ({
  outcome: 'refused',
  reason,
  ...(result && { result }),
});

/** The answer if the work was started, but was stopped or failed. */
export const failed = (reason: string, result?: Result): RequestAnswer => ({
  outcome: 'failed',
  reason,
  ...(result && { result }),
});

export const CANCELLED = failed('cancelled');

/** The answer to an error for which there is no code. */
export const failedWith = (error: unknown): RequestAnswer => ({
  outcome: 'failed',
  result: { message: error instanceof Error ? error.message : String(error) },
});
