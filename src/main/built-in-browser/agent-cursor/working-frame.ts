import { createLatestGate } from '@velmora/core/async/latest-gate';
import type { Timers } from '@velmora/core/time/timers';
import type { Size } from '../../desktop-shell/desktop-shell';
import type { PageDriver } from '../tab-page/page-driver';
import { readPageView } from '../tab-page/page-view';
import { FRAME_RINGS, glowStrengthAt, ringHinge, ringOutline } from './overlay-shapes';

/** The breathing glow along the edges of the page that the agent works in. It shows on one page at a time. */
export interface WorkingFrame {
  /**
   * Called again for the same page, it adapts the glow to the page's new size. Never fails: if the glow cannot be
   * drawn, there is none.
   */
  showOn(page: PageDriver): Promise<void>;
  hide(): void;
}

const FRAME_TICK_MS = 33;

interface Glow {
  readonly page: PageDriver;
  readonly size: Size;
  readonly since: number;
  /** The opacity that each ring was last drawn with. */
  readonly opacities: number[];
}

export function createWorkingFrame(timers: Pick<Timers, 'now' | 'after'>): WorkingFrame {
  const turns = createLatestGate();
  let shown: Glow | null = null;
  let cancelStep = () => {};

  function removeGlow(): void {
    cancelStep();
    void shown?.page.dropLayers();
    shown = null;
  }

  async function drawChangedRings({ page, size, since, opacities }: Glow): Promise<void> {
    const strength = glowStrengthAt(timers.now() - since);
    const drawRing = async (ring: number) => {
      const outline = ringOutline(ring, strength);
      if (opacities[ring] === outline.a) return;
      opacities[ring] = outline.a;
      await page.sendOnLayer(ring, 'Overlay.setShowHinge', { hingeConfig: ringHinge(ring, size, outline) });
    };
    await Promise.all(Array.from({ length: FRAME_RINGS }, (_, ring) => drawRing(ring)));
  }

  /** Each step waits for the previous one, so that commands do not pile up for a busy page. */
  async function breathe(glow: Glow): Promise<void> {
    try {
      await drawChangedRings(glow);
      if (shown === glow) cancelStep = timers.after(FRAME_TICK_MS, () => void breathe(glow));
    } catch {
      if (shown === glow) removeGlow();
    }
  }

  return {
    async showOn(page) {
      const isNewest = turns.begin();
      if (shown?.page !== page) removeGlow();
      const view = await readPageView(page).catch(() => null);
      if (!isNewest()) return;
      if (!view) return removeGlow();

      cancelStep();
      const size = { width: view.viewport.width * view.zoom, height: view.viewport.height * view.zoom };
      shown = { page, size, since: shown?.since ?? timers.now(), opacities: [] };
      await breathe(shown);
    },
    hide() {
      turns.begin();
      removeGlow();
    },
  };
}
