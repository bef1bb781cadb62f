import { pagePath, readPagePath } from '@velmora/core/table-view/page-path';
import type { TableViewKind } from '@velmora/core/table-view/view-list-paths';
import type { EditStep, PageMenuAction } from '../../shared/page-menu-actions';

export type NewItemAction = Exclude<PageMenuAction, 'signOut' | EditStep>;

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
  newCalendarRow: 'calendar',
  newDatasetRow: 'dataset',
};

/** The address at which the shell makes the item. `path` is the one on screen. */
export function newItemAddress(action: NewItemAction, path: string): string {
  const address = NEW_ITEM_ADDRESSES[action];
  const page = MADE_IN_THE_VIEW_SHOWN[action];
  if (!page) return address;
  const shown = readPagePath(page, path);
  return shown.kind === 'page' ? pagePath(page, { pickId: shown.pickId, rowId: null }) : address;
}
