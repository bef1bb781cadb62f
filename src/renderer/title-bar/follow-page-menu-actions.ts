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

/** Their apps take the request at a view's address too, and a move to the bare address would drop the view. */
const MADE_IN_THE_VIEW_SHOWN: readonly NewItemAction[] = ['newBoardRow', 'newDatasetRow'];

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
  const [app, view, ...rest] = path.split('/').slice(1);
  const showsAView = `/${app}` === address && Boolean(view) && rest.length === 0;
  return showsAView && MADE_IN_THE_VIEW_SHOWN.includes(action) ? path : address;
}
