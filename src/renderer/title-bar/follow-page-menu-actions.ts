import { NEW_ITEM_REQUEST } from '@velmora/shell/new-item-request';
import { isEditStep } from '../../shared/page-menu-actions';
import type { VelmoraDesktop } from '../../shared/velmora-desktop';
import { newItemAddress } from './new-item-address';

type PageActionSource = Pick<VelmoraDesktop['titleBarMenus'], 'onPageAction'>;

/** When the person chooses a new item in the File Menu, opens the app that creates it. */
export function followPageMenuActions(
  menus: PageActionSource,
  move: (address: string, options: { state: unknown }) => unknown,
  currentPath: () => string,
): () => void {
  return menus.onPageAction((action) => {
    if (action !== 'signOut' && !isEditStep(action))
      void move(newItemAddress(action, currentPath()), { state: NEW_ITEM_REQUEST });
  });
}

/** Turns the File Menu's 登出 into the sign-out request that the shell expects. */
export function signOutRequestsOf(menus: PageActionSource): (listener: () => void) => () => void {
  return (listener) => menus.onPageAction((action) => action === 'signOut' && listener());
}
