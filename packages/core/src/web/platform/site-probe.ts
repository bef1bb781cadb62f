import { systemTimers, type Timers } from '../../time/timers';

export const SITE_PROBE_TIMEOUT_MS = 8_000;

/** A path to which the site always sends a small response. */
export const WEB_BUILD_CHECK_PATH = '/up';

export interface SiteProbeParts {
  fetch: typeof fetch;
  siteAddress: string;
  timeoutMs?: number;
  timers?: Pick<Timers, 'after'>;
}

/** Checks whether the site can be reached. Never rejects. */
export function createSiteProbe({
  fetch,
  siteAddress,
  timeoutMs = SITE_PROBE_TIMEOUT_MS,
  timers = systemTimers,
}: SiteProbeParts): () => Promise<boolean> {
  return async () => {
    const limit = new AbortController();
    const cancelTimer = timers.after(timeoutMs, () => limit.abort());
    try {
      await fetch(siteAddress + WEB_BUILD_CHECK_PATH, {
        mode: 'no-cors',
        cache: 'no-store',
        credentials: 'omit',
        signal: limit.signal,
      });
      return true;
    } catch {
      return false;
    } finally {
      cancelTimer();
    }
  };
}
