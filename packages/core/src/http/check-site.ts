import { call, type CallOptions, endpoint } from './endpoint';
import type { HttpClient } from './http-client';
import { readThroughGap } from './read-through-gap';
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
    // A site that refuses this request can be reached, and responds to the next request itself.
    if (!failureOf(error)) throw error;
  }
}

/** The request to which this `look` belongs is only sent once the site responds, and waits out a short gap until then. */
export const afterSiteCheck = <Answer>(
  http: Pick<HttpClient, 'send'>,
  look: Preparable<() => Promise<Answer>>,
): Preparable<() => Promise<Answer>> =>
  Object.assign(() => look(), {
    async prepare() {
      await checkSite(http);
      await look.prepare?.();
    },
  });

const siteCheckEndpoint = endpoint({ method: 'GET', path: SITE_CHECK_PATH, answer: 'none' });

/**
 * If a message were sent while the connection is lost, nobody would know whether it has arrived. So a read, which may
 * be lost without harm, first waits until the site responds. If this rejects, the message was certainly not sent.
 */
export async function waitForSite(
  http: HttpClient,
  read: (options: CallOptions) => Promise<unknown> = (options) => call(http, siteCheckEndpoint, options),
): Promise<void> {
  // If the site refuses this read, it can be reached, and responds to the message itself.
  await readThroughGap(http, (options) => read(options).catch(() => null));
}
