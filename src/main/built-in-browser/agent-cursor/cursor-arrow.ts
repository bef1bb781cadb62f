import { createLatestGate } from '@velmora/core/async/latest-gate';
import type { Point } from '../../desktop-shell/desktop-shell';
import type { PageDriver } from '../tab-page/page-driver';
import { readPageView } from '../tab-page/page-view';
import { type ArrowColours, arrowQuad } from './overlay-shapes';

export interface DrawnArrow {
  at: Point;
  quad: number[];
  zoom: number;
  scale: number;
}

/** Draws the one arrow with Chrome's overlay, outside the page's DOM. A newer call cancels the earlier ones. */
export function createCursorArrow() {
  const drawings = createLatestGate();
  const enabled = new WeakSet<PageDriver>();

  async function enable(page: PageDriver): Promise<void> {
    // Added before Chrome responds, so that a `takeOff` during the wait still turns the overlay off.
    enabled.add(page);
    await page.send('Overlay.enable');
  }

  return {
    /** Without a place, draws at the viewport's centre. Returns null if a newer call cancelled this one. */
    async draw(page: PageDriver, place: Point | null, colours: ArrowColours): Promise<DrawnArrow | null> {
      const goesOn = drawings.begin();
      if (!enabled.has(page)) await enable(page);
      if (!goesOn()) return null;
      const view = await readPageView(page);
      if (!goesOn()) return null;

      const at = place ?? view.centre;
      const quad = arrowQuad(at, view);
      const highlight = () => page.send('Overlay.highlightQuad', { quad, ...colours });
      try {
        await highlight();
      } catch {
        // After a session was attached again, its overlay is off.
        if (!goesOn()) return null;
        await enable(page);
        if (!goesOn()) return null;
        await highlight();
      }
      return { at, quad, zoom: view.zoom, scale: view.scale };
    },
    /** Turns the page's overlay off. While it is on, mouse moves reach the page ungrouped, which a website can tell. */
    takeOff(page: PageDriver): void {
      drawings.begin();
      if (enabled.delete(page)) page.send('Overlay.disable').catch(() => {});
    },
  };
}
