import { setSiteClockLead } from '@velmora/core/time/site-time';
import { subscribeToClock } from '@velmora/hooks/shared/use-now';
import type { VelmoraDesktop } from '../../shared/velmora-desktop';

/**
 * Uses the site's clock as the main process reads it, because a page cannot see the time in the site's responses. It is
 * asked often, because the computer's clock may be set at any moment. The main process only asks the site again after
 * that, or after an hour.
 */
export function followSiteTime(computer: Pick<VelmoraDesktop['computer'], 'siteAheadMs'>): () => void {
  const look = () =>
    void computer
      .siteAheadMs()
      .then(setSiteClockLead, (error: unknown) =>
        console.warn("[start] the site's time was not read:", error),
      );
  look();
  return subscribeToClock(look);
}
