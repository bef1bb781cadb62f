import { SITE_CHECK_PATH } from '../../http/check-site';
import type { HttpClient } from '../../http/http-client';
import { failedInGap } from '../../http/request-failures';
import { systemTimers, type Timers } from '../../time/timers';
import { withinTime } from '../../time/within-time';

/** Ends a check on a line that stays silent. A slow site may take ten seconds for any response, and can be reached. */
export const SITE_PROBE_TIMEOUT_MS = 20_000;

/** A path to which the site always sends a small response. */
export const WEB_BUILD_CHECK_PATH = '/up';

export interface SiteProbeParts {
  fetch: typeof fetch;
  siteAddress: string;
  /**
   * The client of the signed-in person. While the site restarts, a gateway responds in its place, and the page may not read
   * the status of the small response. So an ordinary request has to find that out.
   */
  http?: Pick<HttpClient, 'send'>;
  timeoutMs?: number;
  timers?: Pick<Timers, 'after'>;
}

/** Checks whether the site can be reached. Never rejects. */
export function createSiteProbe({
  fetch,
  siteAddress,
  http,
  timeoutMs = SITE_PROBE_TIMEOUT_MS,
  timers = systemTimers,
}: SiteProbeParts): () => Promise<boolean> {
  return () => {
    const limit = new AbortController();
    const { signal } = limit;
    const check = async () => {
      const isAway = http?.send(SITE_CHECK_PATH, { signal, renews: false }).then(() => false, failedInGap);
      await fetch(siteAddress + WEB_BUILD_CHECK_PATH, {
        mode: 'no-cors',
        cache: 'no-store',
        credentials: 'omit',
        signal,
      });
      return !(await isAway);
    };
    return withinTime(check, timeoutMs, timers)
      .catch(() => false)
      .finally(() => limit.abort());
  };
}
