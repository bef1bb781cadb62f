import { siteIsAheadBy } from '@velmora/core/time/site-time';
import { systemTimers } from '@velmora/core/time/timers';
import type { VelmoraDesktop } from '../../shared/velmora-desktop';

const CHECK_EVERY_MS = 600_000;

/** Uses the site's clock as the main process reads it, because a page cannot see the time in the site's responses. */
export function followSiteTime(computer: Pick<VelmoraDesktop['computer'], 'siteAheadMs'>): void {
  const look = () =>
    void computer
      .siteAheadMs()
      .then(siteIsAheadBy, (error: unknown) => console.warn("[start] the site's time was not read:", error));
  look();
  systemTimers.every(CHECK_EVERY_MS, look);
  // Somebody may have changed the clock, or the computer may have slept.
  window.addEventListener('focus', look);
}
