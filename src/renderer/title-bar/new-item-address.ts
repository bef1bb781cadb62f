import { pagePath, readPagePath } from '@velmora/core/table-view/page-path';
import type { TableViewKind } from '@velmora/core/table-view/view-list-paths';
import type { EditStep, PageMenuAction } from '../../shared/page-menu-actions';

export type NewItemAction = Exclude<PageMenuAction, 'signOut' | EditStep>;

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
export function newItemAddress(action: NewItemAction, path: string): string {
  const address = NEW_ITEM_ADDRESSES[action];
  const page = CREATED_IN_CURRENT_VIEW[action];
  if (!page) return address;
  const shown = readPagePath(page, path);
  return shown.kind === 'page' ? pagePath(page, { pickId: shown.pickId, rowId: null }) : address;
}
