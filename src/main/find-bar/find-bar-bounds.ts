import type { Bounds } from '../desktop-shell/desktop-shell';
import { TITLE_BAR_HEIGHT } from '../windows/title-bar-height';

/** In page pixels, as the bar's page draws it. */
const WIDTH = 360;
const HEIGHT = 40;

/** Against the window's right edge, right under the Title Bar, and as large as the zoom makes the page. */
export function findBarBounds(contentWidth: number, zoom: number): Bounds {
  const width = Math.min(Math.round(WIDTH * zoom), contentWidth);
  return {
    x: contentWidth - width,
    y: Math.round(TITLE_BAR_HEIGHT * zoom),
    width,
    height: Math.round(HEIGHT * zoom),
  };
}
