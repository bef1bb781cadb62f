import type { PageKey } from '../desktop-shell/desktop-shell';
import type { PageViewAction } from '../windows/page-view';

const ZOOM_KEYS: Readonly<Record<string, PageViewAction>> = {
  '=': 'zoomIn',
  '+': 'zoomIn',
  '-': 'zoomOut',
  _: 'zoomOut',
  '0': 'resetZoom',
};

/** Returns the View Menu's action for a key. Undefined for every other key, which the page gets. */
export function viewKeyAction(pressed: PageKey, platform: string): PageViewAction | undefined {
  const { key, alt, control, meta, shift } = pressed;
  if (alt) return undefined;
  const isMac = platform === 'darwin';
  if (isMac ? meta && control && key.toLowerCase() === 'f' : key === 'F11') return 'toggleFullScreen';
  if (!(isMac ? meta : control) || (key === '0' && shift)) return undefined;
  return ZOOM_KEYS[key];
}
