import { isRecord } from '../value/is-record';
import { HttpError } from './http-client';
import { LeavingForSignIn } from './send-with-token';

/** How the page engines, and Node, begin the message of a fetch that no server answered. */
const NETWORK_FAILURE =
  /^(failed to fetch(?! dynamically)|network error|networkerror|load failed|fetch failed|network request failed)/i;

/**
 * Whether no server answered. The message is asked as well, since a fault in our own code is a `TypeError`
 * too, and must not pass for a lost connection.
 */
export function isNetworkFailure(error: unknown): boolean {
  return error instanceof TypeError && NETWORK_FAILURE.test(error.message);
}

/** The time limit of a request has passed. */
export class NoResponseError extends Error {
  override readonly name = 'NoResponseError';
}

/** A 2xx response that does not have the declared shape. */
export class WrongAnswerError extends Error {
  override readonly name = 'WrongAnswerError';
}

/** Whether no response came that could be read, or a gateway answered in the site's place. */
export function responseWasLost(error: unknown): boolean {
  if (error instanceof WrongAnswerError || error instanceof LeavingForSignIn) return false;
  const status = failureOf(error)?.status;
  return status === undefined || status === 502 || status === 504;
}

const unsureFailures = new WeakSet<Error>();

/** Marks the failure of a write whose outcome nobody knows. `call` does so where it has to give up. */
export function keepUnsure(error: unknown): unknown {
  if (error instanceof Error) unsureFailures.add(error);
  return error;
}

/**
 * Whether the site may have done what a failed request asked for. No words may then say that it failed: the lines of
 * `failure-lines` and `request-outcome` see to it.
 */
export const mayHaveBeenDone = (error: unknown): boolean =>
  error instanceof NoResponseError || (error instanceof Error && unsureFailures.has(error));

/** Whether a request or an upload failed because somebody stopped it. */
export function isAbortError(error: unknown): boolean {
  return error instanceof Error && error.name === 'AbortError';
}

export interface Refusal {
  status: number;
  body: Record<string, unknown> | null;
}

/** The status and the body of an answer that the site refused, or null for any other failure. */
export function failureOf(error: unknown): Refusal | null {
  if (!(error instanceof HttpError)) return null;
  return { status: error.status, body: isRecord(error.data) ? error.data : null };
}
