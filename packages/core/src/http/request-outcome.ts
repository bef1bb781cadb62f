import { wordsWithoutResponse } from './failure-lines';
import { logError } from './log-error';
import { failureOf, mayHaveBeenDone, siteMessageOf } from './request-failures';

/**
 * `refusal` is the message for the person: the one from the site, or that the outcome is unknown. If it is null, the
 * caller shows an error message of its own.
 */
export interface Refused {
  ok: false;
  refusal: string | null;
  /** Only set if there was no response, so that the site may have carried out the request. */
  unsure?: true;
}

export type RequestOutcome<Value> = { ok: true; value: Value } | Refused;

/** Runs a request that the site may refuse. `description` names the request in the console message of a failure. */
export async function outcomeOf<Value>(
  description: string,
  request: () => Promise<Value>,
): Promise<RequestOutcome<Value>> {
  try {
    return { ok: true, value: await request() };
  } catch (error) {
    return failure(error, description);
  }
}

/** Of the site's messages, only that of a 422 is returned. */
export function failure(error: unknown, description: string): Refused {
  if (failureOf(error)?.status === 422) return { ok: false, refusal: siteMessageOf(error) || null };
  logError(`Error ${description}:`, error);
  const refusal = wordsWithoutResponse(error);
  return { ok: false, refusal, ...(mayHaveBeenDone(error) && { unsure: true }) };
}

/** Returns null if the request fails. A 404 is expected, so it is not logged. */
export async function valueOrNull<Value>(
  description: string,
  request: () => Promise<Value>,
): Promise<Value | null> {
  try {
    return await request();
  } catch (error) {
    if (failureOf(error)?.status !== 404) logError(`Error ${description}:`, error);
    return null;
  }
}
