import type { ShellWindow } from '../desktop-shell/desktop-shell';

/** What the View Menu and its keys can do with a window's page. */
export interface PageViewActions {
  zoomIn(): void;
  zoomOut(): void;
  resetZoom(): void;
  toggleFullScreen(): void;
}

export type PageViewAction = keyof PageViewActions;

/** Half a zoom level of the browser. */
const ZOOM_STEP = 0.5;

/**
 * The browser draws nothing smaller or larger than these levels, but would still count further ones. The person would
 * then have to go back through all of them before the page changes again.
 */
const LEAST_ZOOM = -7.5;
const MOST_ZOOM = 8.5;

/** All windows share one zoom, so `onZoomChange` must update every window. */
export function createPageView(onZoomChange: () => void): (window: ShellWindow) => PageViewActions {
  return (window) => {
    const zoomTo = (levelAfter: (level: number) => number) => () => {
      if (window.isDestroyed()) return;
      const level = levelAfter(window.page.zoomLevel());
      window.page.setZoomLevel(Math.max(LEAST_ZOOM, Math.min(level, MOST_ZOOM)));
      onZoomChange();
    };
    return {
      zoomIn: zoomTo((level) => level + ZOOM_STEP),
      zoomOut: zoomTo((level) => level - ZOOM_STEP),
      resetZoom: zoomTo(() => 0),
      toggleFullScreen() {
        if (!window.isDestroyed()) window.setFullScreen(!window.isFullScreen());
      },
    };
  };
}
