/*
 * Measures a page's layout through Chrome's commands and splits the ratio between its two viewport
 * widths into the screen's pixel ratio and the page's zoom. The screen is the one that holds the
 * window's centre, else the primary one.
 */
import type { Point, Size } from '../../desktop-shell/desktop-shell';
import type { PageDriver } from './page-driver';

/** Position, size and scale of a page on the screen. Lengths are in the page's CSS pixels. */
export interface PageView {
  readonly zoom: number;
  /** The screen's device pixel ratio. */
  readonly scale: number;
  readonly centre: Point;
  readonly viewport: Size;
}

type Viewport = { clientWidth: number; clientHeight: number };
type Box = { left: number; top: number; width: number; height: number };
type ScreenInfo = Box & { devicePixelRatio: number; isPrimary: boolean };
type Page = Pick<PageDriver, 'send'>;

/** Neither runs a script in the page nor reads its DOM. */
export async function readPageView(page: Page): Promise<PageView> {
  const [{ layoutViewport, cssLayoutViewport }, scale] = await Promise.all([
    page.send<Record<'layoutViewport' | 'cssLayoutViewport', Viewport>>('Page.getLayoutMetrics'),
    screenScaleOf(page).catch(() => 1),
  ]);
  const { clientWidth: width, clientHeight: height } = cssLayoutViewport;
  // The ratio of the widths contains both factors: 2400 / 800 / 2 gives a zoom of 1.5. If the
  // scale fell back to 1, the zoom would be 3, with the same product. A width of 0 gives NaN or
  // Infinity, replaced by 1 below.
  const zoom = layoutViewport.clientWidth / width / scale;
  return {
    zoom: Number.isFinite(zoom) && zoom > 0 ? zoom : 1,
    scale,
    centre: { x: width / 2, y: height / 2 },
    viewport: { width, height },
  };
}

async function screenScaleOf(page: Page): Promise<number> {
  const { screenInfos } = await page.send<{ screenInfos: ScreenInfo[] }>('Emulation.getScreenInfos');
  const window = await page.send<{ bounds: Box }>('Browser.getWindowForTarget').catch(() => null);
  const screen =
    screenInfos.find((info) => window && holdsCentreOf(info, window.bounds)) ??
    screenInfos.find(({ isPrimary }) => isPrimary);
  return screen?.devicePixelRatio || 1;
}

/**
 * The far edges are excluded, so a centre on the border of two adjacent screens matches only one.
 */
function holdsCentreOf(screen: Box, window: Box): boolean {
  const x = window.left + window.width / 2 - screen.left;
  const y = window.top + window.height / 2 - screen.top;
  return x >= 0 && x < screen.width && y >= 0 && y < screen.height;
}
