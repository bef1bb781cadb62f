import type { ShellWindow } from '../desktop-shell/desktop-shell';

/** What the View Menu and its keys do with a window's page. */
export interface PageViewActions {
  zoomIn(): void;
  zoomOut(): void;
  resetZoom(): void;
  toggleFullScreen(): void;
}

export type PageViewAction = keyof PageViewActions;

/** Half a level of the page engine. */
const ZOOM_STEP = 0.5;

/**
 * The page engine draws nothing smaller or larger, but still counts the levels beyond. The person would have to go back
 * through all of them before the page changes again.
 */
const LEAST_ZOOM = -7.5;
const MOST_ZOOM = 8.5;

/** The zoom is one value for the whole program, so `onZoomChange` looks at every window. */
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
