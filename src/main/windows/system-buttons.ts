import { BRIDGE_CHANNELS } from '../../shared/bridge-channels';
import type { WindowView } from '../../shared/velmora-desktop';
import type { Point, ShellWindow } from '../desktop-shell/desktop-shell';

/** The height of the Title Bar in CSS pixels. Must be the same as `--spacing-title-bar` in the pages' theme. */
export const TITLE_BAR_HEIGHT = 32;

const BUTTON_HEIGHT = 16;
const LEFT_OF_BUTTONS = 12;

/** The system's buttons keep their size and are centred vertically in the Title Bar, which grows with the zoom. */
export function systemButtonsPositionAt(zoom: number): Point {
  return { x: LEFT_OF_BUTTONS, y: Math.max(0, Math.round((TITLE_BAR_HEIGHT * zoom - BUTTON_HEIGHT) / 2)) };
}

/** Their position at the actual size. */
export const SYSTEM_BUTTONS_POSITION = systemButtonsPositionAt(1);

/** macOS: moves the buttons according to the current zoom, and tells the page how much room they need. */
export function placeSystemButtons(window: ShellWindow, platform: string): void {
  if (platform !== 'darwin' || window.isDestroyed()) return;
  window.setButtonsPosition(systemButtonsPositionAt(window.page.zoomFactor()));
  tellWindowView(window);
}

export function tellWindowView(window: ShellWindow): void {
  const view: WindowView = { zoom: window.page.zoomFactor(), fullScreen: window.isFullScreen() };
  window.page.send(BRIDGE_CHANNELS.windowViewChanged, view);
}
