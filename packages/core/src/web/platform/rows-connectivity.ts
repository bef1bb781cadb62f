import { createListeners } from '../../async/listeners';
import type { Connectivity, RowsConnectivity } from '../../platform/platform-interfaces';
import { systemTimers, type Timers } from '../../time/timers';

/** Most losses of the connection are shorter than this. Until then, what is open can be edited, and is saved afterwards. */
export const SHORT_GAP_MS = 10_000;

/**
 * The connectivity for pages with rows. It is that of `site`, but while rows from the site are on the screen, a short gap
 * does not count as offline:
 *
 *   the site is gone ─► rows are shown? ─┬─ yes ─► online ─┬─ the site is back ─► online
 *                                        │                 └─ 10 s, left ───────► offline
 *                                        └─ no ──► offline
 */
export function createRowsConnectivity(
  site: Connectivity,
  timers: Pick<Timers, 'after'> = systemTimers,
): RowsConnectivity {
  const listeners = createListeners<[online: boolean]>();
  const pages = new Set<() => boolean>();
  /** Resolves when the short gap is over. Null if there is none. */
  let gap: Promise<void> | null = null;
  let endGap = () => {};
  /** What the listeners were told last. `isOnline` returns it, because `site` changes some moments before it tells them. */
  let told = site.isOnline();

  /** Whether the site has been away for longer than a short gap, also while no rows are shown. */
  let isLongGap = !site.isOnline();
  let cancelLongGap = () => {};

  const isAnyShown = () => [...pages].some((isShown) => isShown());

  const follow = () => {
    gap = null;
    endGap();
    const online = site.isOnline();
    if (online === told) return;
    told = online;
    listeners.tell(online);
  };

  /** The site may be back since its last check. */
  const endLongGap = async () => {
    const ended = gap;
    await site.recheck?.();
    if (gap === ended) follow();
  };

  site.subscribe((online) => {
    cancelLongGap();
    if (online) isLongGap = false;
    else cancelLongGap = timers.after(SHORT_GAP_MS, () => (isLongGap = true));
    if (online || !isAnyShown()) return follow();
    const cancelEnd = timers.after(SHORT_GAP_MS, () => void endLongGap());
    gap = new Promise((resolve) => {
      endGap = () => {
        cancelEnd();
        resolve();
      };
    });
  });

  return {
    isOnline: () => told,
    isLongGap: () => isLongGap,
    subscribe: listeners.on,
    show(isShown) {
      pages.add(isShown);
      return () => {
        pages.delete(isShown);
        if (gap && !isAnyShown()) follow();
      };
    },
    async gapEnded() {
      await gap;
      return site.isOnline();
    },
  };
}
