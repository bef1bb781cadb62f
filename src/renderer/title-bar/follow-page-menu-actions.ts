import { pagePath, readPagePath } from '@velmora/core/table-view/page-path';
import type { TableViewKind } from '@velmora/core/table-view/view-list-paths';
import { NEW_ITEM_REQUEST } from '@velmora/shell/new-item-request';
import { type EditStep, isEditStep, type PageMenuAction } from '../../shared/page-menu-actions';
import type { VelmoraDesktop } from '../../shared/velmora-desktop';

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

type NewItemAction = Exclude<PageMenuAction, 'signOut' | EditStep>;

/** The address at which each new item is created. */
const NEW_ITEM_ADDRESSES: Readonly<Record<NewItemAction, string>> = {
  newAiConversation: '/ai-agent/conversation',
  newBoardRow: '/board',
  newCalendarRow: '/calendar',
  newDatasetRow: '/dataset',
  newDocument: '/document',
};

/** These apps create the row in the current view, which would be lost if only the app's own address were opened. */
const CREATED_IN_CURRENT_VIEW: Partial<Record<NewItemAction, TableViewKind>> = {
  newBoardRow: 'board',
  newCalendarRow: 'calendar',
  newDatasetRow: 'dataset',
};

/** Returns the address at which the shell creates the item. `path` is the current one. */
function newItemAddress(action: NewItemAction, path: string): string {
  const address = NEW_ITEM_ADDRESSES[action];
  const page = CREATED_IN_CURRENT_VIEW[action];
  if (!page) return address;
  const shown = readPagePath(page, path);
  return shown.kind === 'page' ? pagePath(page, { pickId: shown.pickId, rowId: null }) : address;
}
