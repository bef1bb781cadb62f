import { animationsEnded } from '@velmora/test-kit/animations-ended';
import type { Page, Request } from 'playwright-core';

/** A step waits no longer than this for a site that is slow on purpose. */
const MOST_MS = 2000;

/** Follows the page's requests for data until their responses arrive. A stream counts as answered once it begins. */
export function followRequests(page: Page): { settle(): Promise<void> } {
  const open = new Set<Request>();
  const end = (request: Request) => void open.delete(request);
  page.on('request', (request) => {
    // The end of a request for a worker's script is never reported, so only requests for data are followed.
    if (request.resourceType() === 'fetch' || request.resourceType() === 'xhr') open.add(request);
  });
  page.on('response', (response) => end(response.request()));
  page.on('requestfailed', end);

  return {
    /** Waits until nothing moves and no request is open, for two frames. */
    async settle() {
      const until = Date.now() + MOST_MS;
      do {
        await page.evaluate(animationsEnded).catch(() => page.waitForLoadState());
        await page
          .evaluate(() => new Promise((done) => requestAnimationFrame(() => requestAnimationFrame(done))))
          .catch(() => page.waitForLoadState());
      } while (open.size > 0 && Date.now() < until);
      open.clear();
    },
  };
}
