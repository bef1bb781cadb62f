import type { Connectivity } from '../../platform/platform-interfaces';
import { recheckConnection } from '../../platform/recheck-connection';
import { systemTimers, type Timers } from '../../time/timers';

export const SITE_REACH_RETRY_MS = 15_000;

/** Most gaps last only some seconds, so the first checks after a failure follow each other quickly. */
const FIRST_RETRIES = { count: 5, ms: 2000 };

export interface SiteReachParts {
  /** The connection of the device itself. */
  connectivity: Connectivity;
  /** Checks whether the site responds. */
  probe: () => Promise<boolean>;
  timers?: Pick<Timers, 'after'>;
  retryMs?: number;
}

export interface SiteReach extends Connectivity {
  recheck(): Promise<boolean>;
  /**
   * Call this if a request got no response although the device is online. Resolves to whether the site can be reached
   * after all. The request itself is not repeated.
   */
  siteFailed(): Promise<boolean>;
  /** Call this after each response of the site. If the page is offline, the next check then does not wait for its turn. */
  siteAnswered(): void;
  stop(): void;
}

/**
 * Whether the site can be reached: the device is online, and the last check did not fail.
 *
 *   a request fails ─► check ─┬─ response ──────► online
 *                        ▲    └─ no response ───► offline ──────────────┐
 *                        └── after a wait, or when the device is back ◄─┘
 */
export function createSiteReach({
  connectivity,
  probe,
  timers = systemTimers,
  retryMs = SITE_REACH_RETRY_MS,
}: SiteReachParts): SiteReach {
  const listeners = new Set<(online: boolean) => void>();
  let reachable = true;
  let told = connectivity.isOnline();
  let asking: Promise<boolean> | null = null;
  let stopped = false;
  let retries = 0;
  let stopRetry = () => {};

  const isOnline = () => connectivity.isOnline() && reachable;

  const tell = () => {
    const online = isOnline();
    if (online === told) return;
    told = online;
    for (const listener of [...listeners]) listener(online);
  };

  const ask = async () => {
    const answered = await probe().catch(() => false);
    asking = null;
    reachable = answered;
    stopRetry();
    if (answered) retries = 0;
    if (!answered && connectivity.isOnline() && !stopped) {
      const waitMs = retries < FIRST_RETRIES.count ? Math.min(FIRST_RETRIES.ms, retryMs) : retryMs;
      stopRetry = timers.after(waitMs, () => {
        // Checks for a failed request do not count, because many may fail in a short gap.
        retries += 1;
        void askSite();
      });
    }
    tell();
    return isOnline();
  };
  const askSite = () => (asking ??= ask());

  const stopFollowing = connectivity.subscribe((deviceOnline) => {
    if (!deviceOnline) stopRetry();
    if (deviceOnline && !reachable) void askSite();
    else tell();
  });

  return {
    isOnline,
    subscribe(listener) {
      listeners.add(listener);
      return () => void listeners.delete(listener);
    },
    async recheck() {
      if (await recheckConnection(connectivity)) return askSite();
      tell();
      return false;
    },
    siteFailed: async () => connectivity.isOnline() && askSite(),
    siteAnswered: () => void (reachable || askSite()),
    stop() {
      stopped = true;
      stopFollowing();
      stopRetry();
      listeners.clear();
    },
  };
}
