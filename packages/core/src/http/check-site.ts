import type { HttpClient } from './http-client';
import type { Preparable } from './repeat-until-known';
import { failedInGap, failureOf } from './request-failures';
import { ANSWER_WITHIN_MS } from './send-write';

/** A small response that needs the site itself. */
export const SITE_CHECK_PATH = '/api/client-config';

/**
 * Rejects while the site cannot be reached. If a request that makes something were sent into a gap of the connection, it
 * would take long to find out that it has not arrived. This one can be lost without harm.
 */
export async function checkSite(http: Pick<HttpClient, 'send'>): Promise<void> {
  try {
    await http.send(SITE_CHECK_PATH, { signal: AbortSignal.timeout(ANSWER_WITHIN_MS) });
  } catch (error) {
    // While the site restarts, a gateway responds in its place.
    if (failedInGap(error) && failureOf(error)) throw new Error('The site is away for a moment.');
    // A site that refuses this request can be reached, and responds to the other one itself.
    if (!failureOf(error)) throw error;
  }
}

/** The request to which this `look` belongs is only sent once the site responds, and waits out a short gap until then. */
export const afterSiteCheck = <Answer>(
  http: Pick<HttpClient, 'send'>,
  look: () => Promise<Answer>,
): Preparable<() => Promise<Answer>> => Object.assign(look, { prepare: () => checkSite(http) });
