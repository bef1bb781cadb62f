/*
 * Assembles the title bar: it draws the bar in its own React root and connects the page to the
 * menus. Both the bar's parts and the reports to the menus use the same `pageActions`, so they
 * cannot disagree.
 */
import { createRoot } from 'react-dom/client';
import type { StoreApi } from 'zustand/vanilla';
import type { VelmoraDesktop } from '../../shared/velmora-desktop';
import { followEditSteps } from './follow-edit-steps';
import { createPageHistory } from './page-history';
import { pageMenuActions } from './page-menu-actions';
import { reportPageActions } from './report-page-actions';
import type { ShellRail } from './shell-rail';
import { followSystemButtonsRoom } from './system-buttons-room';
import { TitleBar } from './title-bar';
import { titleBarPartsFor } from './title-bar-parts';

export type TitleBarBridge = Pick<
  VelmoraDesktop,
  'windowControls' | 'windowView' | 'titleBarMenus' | 'client' | 'programWindows' | 'updates'
>;

/** Called once per page, before any screen is drawn. */
export function drawTitleBar(bridge: TitleBarBridge, shellRail: StoreApi<ShellRail>): void {
  const element = document.getElementById('title-bar');
  // A page without this element gets no title bar, and none of the connections below are made.
  if (!element) return;

  const { windowControls, windowView, titleBarMenus, client, programWindows, updates } = bridge;
  // A function rather than a value, because the layout and the connection change while the page is
  // open; each call reads both again.
  const pageActions = () =>
    pageMenuActions({ shellDrawn: shellRail.getState().layout !== null, online: navigator.onLine });
  const parts = titleBarPartsFor(client.platform, {
    controls: windowControls,
    menus: titleBarMenus,
    pageActions,
    onNewWindow: () => void programWindows.openAnother(),
  });

  createRoot(element).render(
    <TitleBar history={createPageHistory(window)} shellRail={shellRail} updates={updates} {...parts} />,
  );
  reportPageActions({ pageActions, shellRail, page: window, menus: titleBarMenus });
  followEditSteps(titleBarMenus);
  // Only macOS needs this; other platforms skip it.
  if (client.platform === 'macos') followSystemButtonsRoom(windowView, document.documentElement);
}
