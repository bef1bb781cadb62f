import { isRecord } from '../is-record';
import { HttpError } from './http-client';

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

/**
 * Whether the site may have done what a failed request asked for: its response was lost, or a gateway answered in its
 * place.
 */
export function mayHaveBeenDone(error: unknown): boolean {
  const status = failureOf(error)?.status;
  return status === undefined || status === 502 || status === 504;
}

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
