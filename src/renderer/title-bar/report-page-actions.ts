import type { StoreApi } from 'zustand/vanilla';
import type { FileMenuItem } from '../../shared/page-menu-actions';
import type { VelmoraDesktop } from '../../shared/velmora-desktop';
import { sameActions } from './page-menu-actions';

export interface PageActionsReport {
  /** Returns the File Menu's items that the page offers now. */
  pageActions(): readonly FileMenuItem[];
  shellRail: Pick<StoreApi<unknown>, 'subscribe'>;
  page: Pick<Window, 'addEventListener' | 'removeEventListener'>;
  menus: Pick<VelmoraDesktop['titleBarMenus'], 'reportPageActions'>;
}

/** Keeps the main process informed about what the page offers, because on macOS the Menu Bar is always visible. */
export function reportPageActions({ pageActions, shellRail, page, menus }: PageActionsReport): () => void {
  let reported: readonly FileMenuItem[] | undefined;
  const report = () => {
    const actions = pageActions();
    if (reported && sameActions(reported, actions)) return;
    reported = actions;
    void menus.reportPageActions(actions);
  };

  report();
  const stopFollowing = shellRail.subscribe(report);
  page.addEventListener('online', report);
  page.addEventListener('offline', report);
  return () => {
    stopFollowing();
    page.removeEventListener('online', report);
    page.removeEventListener('offline', report);
  };
}
