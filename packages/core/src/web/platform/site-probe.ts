import { SITE_CHECK_PATH } from '../../http/check-site';
import type { HttpClient } from '../../http/http-client';
import { failedInGap } from '../../http/request-failures';
import { systemTimers, type Timers } from '../../time/timers';
import { withinTime } from '../../time/within-time';

/** A check that gets no response ends after this time. */
export const SITE_PROBE_TIMEOUT_MS = 12_000;

/** A request may be lost in a short gap, so another one follows after this time. The first response counts. */
const ASK_AGAIN_MS = 4_000;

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
  /**
   * How many responses have come from the site so far. A slow site that answers other requests meanwhile can be reached,
   * although the check waits behind them.
   */
  answers?: () => number;
  timeoutMs?: number;
  timers?: Pick<Timers, 'after'>;
}

/** Checks whether the site can be reached. Never rejects. */
export function createSiteProbe({
  fetch,
  siteAddress,
  http,
  answers = () => 0,
  timeoutMs = SITE_PROBE_TIMEOUT_MS,
  timers = systemTimers,
}: SiteProbeParts): () => Promise<boolean> {
  return () => {
    const limit = new AbortController();
    const answersBefore = answers();
    const { signal } = limit;
    const ask = async () => {
      const isAway = http?.send(SITE_CHECK_PATH, { signal, renews: false }).then(() => false, failedInGap);
      await fetch(siteAddress + WEB_BUILD_CHECK_PATH, {
        mode: 'no-cors',
        cache: 'no-store',
        credentials: 'omit',
        signal,
      });
      return !(await isAway);
    };
    const firstAnswer = () =>
      new Promise<boolean>((resolve) => {
        const askAgain = () => {
          if (signal.aborted) return;
          void ask().then(resolve, () => resolve(false));
          timers.after(ASK_AGAIN_MS, askAgain);
        };
        askAgain();
      });
    return withinTime(firstAnswer, timeoutMs, timers)
      .catch(() => answers() > answersBefore)
      .finally(() => limit.abort());
  };
}
