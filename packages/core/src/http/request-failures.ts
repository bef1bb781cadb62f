import { isRecord } from '../value/is-record';
import { HttpError } from './http-client';
import { LeavingForSignIn } from './send-with-token';

/** The beginnings of the messages with which browsers and Node report that no server responded. */
const NETWORK_FAILURE =
  /^(failed to fetch(?! dynamically)|network error|networkerror|load failed|fetch failed|network request failed)/i;

/** Whether no server responded. The message is checked too, because errors in our own code are also `TypeError`s. */
export function isNetworkFailure(error: unknown): boolean {
  return error instanceof TypeError && NETWORK_FAILURE.test(error.message);
}

/** The time limit of a request was exceeded. */
export class NoResponseError extends Error {
  override readonly name = 'NoResponseError';
}

/** The device was offline, so the request was not sent. */
export class OfflineError extends Error {
  override readonly name = 'OfflineError';
}

/** A read was given up because the site cannot be reached. Its screen reads again when the connection is back. */
export class ReadGivenUp extends TypeError {
  constructor() {
    super('Failed to fetch: the site cannot be reached.');
  }
}

/** A file was not uploaded, so nothing that contains it was sent either. `words` is the message for the person. */
export class AssetUploadRefusal extends Error {
  override readonly name = 'AssetUploadRefusal';
  readonly words: string;

  constructor(words: string) {
    super(words);
    this.words = words;
  }
}

/** A 2xx response without the declared shape. */
export class WrongAnswerError extends Error {
  override readonly name = 'WrongAnswerError';
}

/** Whether no readable response came from the site. This includes error pages of a gateway in between. */
export function responseWasLost(error: unknown): boolean {
  if ([WrongAnswerError, LeavingForSignIn, OfflineError].some((kind) => error instanceof kind)) return false;
  const status = failureOf(error)?.status;
  return status === undefined || ([502, 504].includes(status) && !siteMessageOf(error));
}

/**
 * Whether the site is away for a moment, as while it restarts: a gateway says 503 in its place. That is a gap like a lost
 * connection, except that the request has certainly not been carried out. A 503 with a message comes from the site itself.
 */
export const siteWasAway = (error: unknown): boolean =>
  failureOf(error)?.status === 503 && !siteMessageOf(error);

/** Whether the site refuses a request only because there are too many now. */
export const isBusy = (error: unknown): boolean => failureOf(error)?.status === 429;

/** Whether a request failed because the connection was lost or the site was away, so that it may soon work. */
export const failedInGap = (error: unknown): boolean =>
  isNetworkFailure(error) || siteWasAway(error) || (failureOf(error) !== null && responseWasLost(error));

const unsureFailures = new WeakSet<Error>();

/** Marks the failure of a request whose outcome is unknown. `call` does this when it gives up. */
export function markOutcomeUnknown(error: unknown): unknown {
  if (error instanceof Error) unsureFailures.add(error);
  return error;
}

/**
 * Whether the site may have carried out a failed request. The person must then not be told that it failed. The
 * functions in `failure-lines` and `request-outcome` take care of that.
 */
export const mayHaveBeenDone = (error: unknown): boolean =>
  error instanceof NoResponseError || (error instanceof Error && unsureFailures.has(error));

/**
 * Replaces the `NoResponseError` of a request that only reads. It would mean that the site may have carried out a change,
 * and nobody must be told that.
 */
export const asFailedRead = (error: unknown): unknown =>
  error instanceof NoResponseError ? new Error(error.message, { cause: error }) : error;

const failuresBeforeSending = new WeakSet<Error>();

/** Marks a failure of making the body of a request, such as by reading the newest values. */
export function markNotSent(error: unknown): unknown {
  const failure = asFailedRead(error);
  if (failure instanceof Error) failuresBeforeSending.add(failure);
  return failure;
}

export const wasNotSent = (error: unknown): boolean =>
  error instanceof Error && failuresBeforeSending.has(error);

/** Whether a request or an upload failed because it was cancelled. */
export function isAbortError(error: unknown): boolean {
  return error instanceof Error && error.name === 'AbortError';
}

export interface Refusal {
  status: number;
  body: Record<string, unknown> | null;
}

/** Whether the thing that is being read no longer exists. Tells whether a deletion without a response was carried out. */
export const isMissing = (read: Promise<unknown>): Promise<boolean> =>
  read.then(
    () => false,
    (error: unknown) => failureOf(error)?.status === 404,
  );

/** The names of the statuses, with which servers fill the `message` if nobody has written one. */
const STATUS_TEXTS =
  /^(bad request|unauthori[sz]ed|forbidden|not found|method not allowed|request time-?out|conflict|gone|(payload|content|request entity) too large|unsupported media type|unprocessable (entity|content)|too many requests|(internal )?server error|not implemented|bad gateway|service (temporarily )?unavailable|gateway time-?out)\.?$/i;

/** The message with which the site has refused a request. The name of the status tells the person nothing. */
export function siteMessageOf(error: unknown): string | undefined {
  const message = failureOf(error)?.body?.message;
  return typeof message === 'string' && message !== '' && !STATUS_TEXTS.test(message) ? message : undefined;
}

/** The status and the body of a response with an error status. Null for any other failure. */
export function failureOf(error: unknown): Refusal | null {
  if (!(error instanceof HttpError)) return null;
  return { status: error.status, body: isRecord(error.data) ? error.data : null };
}
