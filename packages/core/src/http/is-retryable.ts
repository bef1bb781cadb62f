import { failureOf } from './request-failures';

/** A request that timed out, and too many requests. */
export const RETRYABLE_STATUSES: readonly number[] = [408, 429];

/** Whether a failed request may go through when it is made again after a wait. */
export function isRetryable(error: unknown): boolean {
  const status = failureOf(error)?.status;
  return status === undefined || status >= 500 || RETRYABLE_STATUSES.includes(status);
}
