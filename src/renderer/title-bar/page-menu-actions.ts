import { type FileMenuItem, NEW_ITEM_MENU_ITEMS } from '../../shared/page-menu-actions';

/**
 * Returns the File Menu's items that the page offers now. All of them need the Workspace Shell, even a new window.
 */
export function pageMenuActions({
  shellDrawn,
  online,
}: {
  shellDrawn: boolean;
  online: boolean;
}): readonly FileMenuItem[] {
  if (!shellDrawn) return [];
  const newItems = NEW_ITEM_MENU_ITEMS.filter(({ offline }) => offline || online);
  return ['newWindow', ...newItems.map(({ action }) => action), 'signOut'];
}

export function sameActions(one: readonly FileMenuItem[], other: readonly FileMenuItem[]): boolean {
  return one.length === other.length && one.every((action, at) => action === other[at]);
}
