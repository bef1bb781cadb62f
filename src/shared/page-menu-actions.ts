/** The File Menu's items that make something new in the page, in the menu's order. */
export const NEW_ITEM_MENU_ITEMS = [
  { action: 'newAiConversation', label: '新增 AI 對話', offline: true },
  { action: 'newBoardRow', label: '新增看板資料', offline: false },
  { action: 'newCalendarRow', label: '新增行事曆資料', offline: false },
  { action: 'newDatasetRow', label: '新增資料集資料', offline: false },
  { action: 'newDocument', label: '新增文檔', offline: false },
] as const;

/** What the main process hands back to the page once the person has chosen it. */
export const PAGE_MENU_ACTIONS = [...NEW_ITEM_MENU_ITEMS.map((item) => item.action), 'signOut'] as const;

export type PageMenuAction = (typeof NEW_ITEM_MENU_ITEMS)[number]['action'] | 'signOut';

/** What a page may offer in the File Menu. The main process opens the new window by itself. */
export type FileMenuItem = 'newWindow' | PageMenuAction;

export function isPageMenuAction(value: unknown): value is PageMenuAction {
  return (PAGE_MENU_ACTIONS as readonly unknown[]).includes(value);
}

export function isFileMenuItem(value: unknown): value is FileMenuItem {
  return value === 'newWindow' || isPageMenuAction(value);
}
