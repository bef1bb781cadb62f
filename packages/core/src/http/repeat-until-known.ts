import type { Timers } from '../time/timers';
import { withinTime } from '../time/within-time';
import type { Does, Endpoint } from './endpoint';
import type { HttpClient } from './http-client';
import {
  failureOf,
  isBusy,
  isNetworkFailure,
  markOutcomeUnknown,
  NoResponseError,
  OfflineError,
  responseWasLost,
  siteWasAway,
  wasNotSent,
  asFailedRead,
  WrongAnswerError,
} from './request-failures';
import { createRetryPauses } from './retry-pauses';

/**
 * A site that received a request just before the connection was lost may still be working on it. After so many looks,
 * with growing pauses between them, a thing that is not there was not made.
 */
const LOOKS_UNTIL_MISSING = 3;
/** After so many looks, the person is told that the outcome is unknown. For a long request, that takes some four minutes. */
const LOOKS_UNTIL_UNSURE = 5;
const LOOKS_OF_LONG_REQUEST = 20;
/** Ends a look on a connection that stays silent. It may read several things, one after another, on a slow site. */
const LOOK_WITHIN_MS = 30_000;
/** How many tries may reach their time limit. Later changes of the same thing wait meanwhile, so these must be few. */
const MOST_SILENCES = 2;

/**
 * The possible responses to a request that was already carried out, because the thing is deleted, closed or already
 * changed.
 */
const STATUSES_OF_A_REPEAT = [401, 403, 404, 409];

/**
 * Finds out whether the site has carried out a request. Returns the lost response, or null if the request was not
 * carried out. If the endpoint has no response to read, it returns a boolean.
 */
export type Look<Answer> = Preparable<
  [Answer] extends [void] ? () => Promise<boolean | null> : () => Promise<Answer | null>
>;

export type Preparable<Function> = Function & {
  /** Runs before the request is sent, and waits for the connection as the request does. */
  prepare?(): Promise<void>;
};

/** For the error of a failed request, the function that finds out whether the site has carried it out after all. */
export const looksOfFailures = new WeakMap<object, Look<unknown>>();

interface Repeated {
  declared: Endpoint;
  send(): Promise<unknown>;
  look: Look<unknown> | undefined;
  isPatient: boolean | undefined;
  timers: Pick<Timers, 'after'>;
  connection: HttpClient['connection'];
  signal: AbortSignal | undefined;
  /** Called before each wait. */
  onWait(): void;
}

/**
 * Sends a request that changes something until it is known whether the site has carried it out. The `whenLost` of its
 * endpoint tells which of these steps it takes:
 *
 *   wait until online ─► send ─► no response ─► pause ─► look ─► it is there: done
 *                          ▲                                └──► it is missing
 *                          └─────────────────────────────────────────┘
 */
export async function repeatUntilKnown(request: Repeated): Promise<unknown> {
  const { declared, send, look, isPatient, timers, signal } = request;
  const { whenLost, does } = declared as Endpoint & { does?: Does };
  const pauses = createRetryPauses({ ...declared, ...request });
  // Nothing has left the device yet, so the person can be told for certain that it was not sent.
  if (!pauses.maySend() && !(await pauses.untilOnline()))
    throw signal?.aborted ? signal.reason : new OfflineError();
  let mayBeDone = false;
  let silences = 0;

  const giveUp = (error: unknown): never => {
    if (look && error instanceof Error) looksOfFailures.set(error, look);
    throw error;
  };
  const lookOrThrow = async (error: unknown) => {
    const found = signal?.aborted ? null : await lookOnce(look, timers).catch(() => null);
    return isMissing(found) ? giveUp(error) : responseOf(found);
  };

  for (;;) {
    let failure: unknown;
    try {
      return await send();
    } catch (error) {
      failure = error;
    }
    // The site has carried out a request to which it sends a response of another shape.
    if (failure instanceof WrongAnswerError && does !== 'ask')
      return lookOrThrow(markOutcomeUnknown(failure));

    const wasLost = responseWasLost(failure);
    const wasRefusedForNow = siteWasAway(failure) || (isPatient === true && isBusy(failure));
    // A site that was away has not made it, so there is nothing to look for.
    const isMissingForSure = wasRefusedForNow && whenLost === 'if-missing' && !mayBeDone;
    if (((wasLost || wasRefusedForNow) && wasNotSent(failure)) || isMissingForSure) {
      if (await pauses.next()) continue;
      return lookOrThrow(mayBeDone ? markOutcomeUnknown(failure) : failure);
    }
    mayBeDone ||= wasLost;
    if (!wasLost && !(wasRefusedForNow && whenLost !== 'look')) {
      // The browser repeats some requests by itself, so even the first response may be that of a repeated request.
      const isOfARepeat = STATUSES_OF_A_REPEAT.includes(failureOf(failure)?.status ?? 0);
      if (!isOfARepeat || (whenLost === 'again' && !mayBeDone)) throw failure;
      return lookOrThrow(mayBeDone ? markOutcomeUnknown(failure) : failure);
    }
    const isSilent = failure instanceof NoResponseError;
    if (does === 'ask') failure = asFailedRead(failure);
    else if (mayBeDone) markOutcomeUnknown(failure);
    if (isSilent) silences += 1;
    const isTooLate = !isPatient && ((does === 'act' && isSilent) || silences === MOST_SILENCES);
    if (whenLost === 'unsure' || isTooLate) return lookOrThrow(failure);

    // A gateway that gives up, or silence, means that the site may still be at work for a long time. It would then make two
    // things, but a value can be set twice.
    const maySendAgain =
      whenLost === 'again' || (whenLost === 'if-missing' && (does === 'set' || hasEnded(failure)));
    for (let misses = 0, wasGone = false; ;) {
      if (!(await pauses.next())) return lookOrThrow(failure);
      const found = await lookForResponse(look, timers);
      if (found === NO_RESPONSE) {
        // Later changes of the same thing wait for this one.
        if (whenLost === 'again' && !isPatient) break;
        wasGone = true;
        continue;
      }
      if (!isMissing(found)) return responseOf(found);
      misses += 1;
      // The pauses have grown while the connection was gone. Now that it is back, the person need not wait as long again.
      if (wasGone && maySendAgain) pauses.shorten();
      wasGone = false;
      if (maySendAgain && (whenLost === 'again' || misses === LOOKS_UNTIL_MISSING)) break;
      const isLate = declared.isLong && !declared.isFoundAtOnce;
      if (misses === (isLate ? LOOKS_OF_LONG_REQUEST : LOOKS_UNTIL_UNSURE)) return giveUp(failure);
    }
  }
}

const NO_RESPONSE = Symbol('no response');

const lookOnce = (look: Look<unknown> = async () => null, timers: Pick<Timers, 'after'>) =>
  withinTime(look, LOOK_WITHIN_MS, timers);

const lookForResponse = (look: Look<unknown> | undefined, timers: Pick<Timers, 'after'>) =>
  lookOnce(look, timers).catch((error: unknown) => (failureOf(error) ? null : NO_RESPONSE));

const isMissing = (found: unknown) => found === null || found === false;
/** If the endpoint has no response to read, a look returns a boolean. */
const responseOf = (found: unknown) => (found === true ? undefined : found);

/** Whether the site works on the request no more: the connection itself was lost, or the site was restarting. */
const hasEnded = (error: unknown) => isNetworkFailure(error) || siteWasAway(error) || isBusy(error);
