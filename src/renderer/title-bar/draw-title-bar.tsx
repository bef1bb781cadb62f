import { createRoot } from 'react-dom/client';
import type { StoreApi } from 'zustand/vanilla';
import type { VelmoraDesktop } from '../../shared/velmora-desktop';
import type { ShellRail } from './shell-rail';

export type TitleBarBridge = Pick<
  VelmoraDesktop,
  'windowControls' | 'windowView' | 'titleBarMenus' | 'client' | 'programWindows' | 'updates'
>;

/** Called once per page, before any screen is drawn. */
export function drawTitleBar(_bridge: TitleBarBridge, _shellRail: StoreApi<ShellRail>): void {
  const element = document.getElementById('title-bar');
  if (!element) return;
  createRoot(element).render(<header data-test="title-bar" className="h-title-bar" />);
}
