import { pagePath, readPagePath } from '@velmora/core/table-view/page-path';
import type { TableViewKind } from '@velmora/core/table-view/view-list-paths';
import { NEW_ITEM_REQUEST } from '@velmora/shell/new-item-request';
import { type EditStep, isEditStep, type PageMenuAction } from '../../shared/page-menu-actions';
import type { VelmoraDesktop } from '../../shared/velmora-desktop';

type PageActionSource = Pick<VelmoraDesktop['titleBarMenus'], 'onPageAction'>;

type NewItemAction = Exclude<PageMenuAction, 'signOut' | EditStep>;

/** Where each new item is made. */
const NEW_ITEM_ADDRESSES: Readonly<Record<NewItemAction, string>> = {
  newAiConversation: '/ai-agent/conversation',
  newBoardRow: '/board',
  newCalendarRow: '/calendar',
  newDatasetRow: '/dataset',
  newDocument: '/document',
};

/** These apps make the row in the view on screen, which a move to their bare address would drop. */
const MADE_IN_THE_VIEW_SHOWN: Partial<Record<NewItemAction, TableViewKind>> = {
  newBoardRow: 'board',
  newDatasetRow: 'dataset',
};

/** Moves the shell to the app of each new item that the person chooses in the File Menu. */
export function followPageMenuActions(
  menus: PageActionSource,
  move: (address: string, options: { state: unknown }) => unknown,
  currentPath: () => string,
): () => void {
  return menus.onPageAction((action) => {
    if (action === 'signOut' || isEditStep(action)) return;
    void move(addressFor(action, currentPath()), { state: NEW_ITEM_REQUEST });
  });
}

/** The File Menu's 登出, in the form in which the shell hears a client's wish to sign out. */
export function signOutRequestsOf(menus: PageActionSource): (listener: () => void) => () => void {
  return (listener) => menus.onPageAction((action) => action === 'signOut' && listener());
}

function addressFor(action: NewItemAction, path: string): string {
  const address = NEW_ITEM_ADDRESSES[action];
  const page = MADE_IN_THE_VIEW_SHOWN[action];
  if (!page) return address;
  const shown = readPagePath(page, path);
  return shown.kind === 'page' ? pagePath(page, { pickId: shown.pickId, rowId: null }) : address;
}
