import { NO_RESPONSE_WORDS } from './failure-lines';
import { failureOf, mayHaveBeenDone } from './request-failures';
import { isFilledText } from '../text/is-filled-text';

/**
 * `refusal` is the sentence for the person: the site's own, or that nobody knows whether it was done. Without one, the
 * caller says in words of its own that it failed.
 */
export interface Refused {
  ok: false;
  refusal: string | null;
  /** Only set when no response came, so that the site may have done what was asked. */
  unsure?: true;
}

export type RequestOutcome<Value> = { ok: true; value: Value } | Refused;

/** Runs a request that the site may refuse. `description` names the act in the console line of a failure. */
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

/** Only a 422 carries words meant for people. */
export function failure(error: unknown, description: string): Refused {
  if (failureOf(error)?.status === 422) return { ok: false, refusal: siteSentenceOf(error) };
  console.error(`Error ${description}:`, error);
  if (mayHaveBeenDone(error)) return { ok: false, refusal: NO_RESPONSE_WORDS, unsure: true };
  return { ok: false, refusal: null };
}

export function siteSentenceOf(error: unknown): string | null {
  const sentence = failureOf(error)?.body?.message;
  return isFilledText(sentence) ? sentence : null;
}

/** Runs a request whose caller needs no reason. A 404 is expected, so it gets no console line. */
export async function valueOrNull<Value>(
  description: string,
  request: () => Promise<Value>,
): Promise<Value | null> {
  try {
    return await request();
  } catch (error) {
    if (failureOf(error)?.status !== 404) console.error(`Error ${description}:`, error);
    return null;
  }
}
