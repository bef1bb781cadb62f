import { BRIDGE_CHANNELS } from '../../shared/bridge-channels';
import type { WindowView } from '../../shared/velmora-desktop';
import type { Point, ShellWindow } from '../desktop-shell/desktop-shell';
import { TITLE_BAR_HEIGHT } from './title-bar-height';

const BUTTON_HEIGHT = 16;
const LEFT_OF_BUTTONS = 12;

/** The system's buttons keep their size and lie in the middle of the Title Bar, which grows with the zoom. */
export function systemButtonsPositionAt(zoom: number): Point {
  return { x: LEFT_OF_BUTTONS, y: Math.max(0, Math.round((TITLE_BAR_HEIGHT * zoom - BUTTON_HEIGHT) / 2)) };
}

/** Where they sit at the actual size. */
export const SYSTEM_BUTTONS_POSITION = systemButtonsPositionAt(1);

/** macOS: places the buttons for the zoom of now, and lets the page leave them their room. */
export function placeSystemButtons(window: ShellWindow, platform: string): void {
  if (platform !== 'darwin' || window.isDestroyed()) return;
  window.setButtonsPosition(systemButtonsPositionAt(window.page.zoomFactor()));
  tellWindowView(window);
}

export function tellWindowView(window: ShellWindow): void {
  const view: WindowView = { zoom: window.page.zoomFactor(), fullScreen: window.isFullScreen() };
  window.page.send(BRIDGE_CHANNELS.windowViewChanged, view);
}
