import type { Bounds } from '../desktop-shell/desktop-shell';
import { TITLE_BAR_HEIGHT } from '../windows/title-bar-height';

/** In CSS pixels of the bar's page. */
const WIDTH = 360;
const HEIGHT = 40;

/** At the window's right edge, directly under the Title Bar, and scaled with the zoom. */
export function findBarBounds(contentWidth: number, zoom: number): Bounds {
  const width = Math.min(Math.round(WIDTH * zoom), contentWidth);
  return {
    x: contentWidth - width,
    y: Math.round(TITLE_BAR_HEIGHT * zoom),
    width,
    height: Math.round(HEIGHT * zoom),
  };
}
