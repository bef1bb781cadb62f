/** The File Menu's items that create something new in the page, in the menu's order. */
export const NEW_ITEM_MENU_ITEMS = [
  { action: 'newAiConversation', label: '新增 AI 對話', offline: true },
  { action: 'newBoardRow', label: '新增看板資料', offline: false },
  { action: 'newCalendarRow', label: '新增行事曆資料', offline: false },
  { action: 'newDatasetRow', label: '新增資料集資料', offline: false },
  { action: 'newDocument', label: '新增文檔', offline: false },
] as const;

/** Undo and redo in the Edit Menu. The page carries them out, because an editor has its own history. */
const EDIT_STEPS = ['undo', 'redo'] as const;

export type EditStep = (typeof EDIT_STEPS)[number];

/** The actions that the main process sends to the page when the person has chosen them. */
export const PAGE_MENU_ACTIONS = [
  ...NEW_ITEM_MENU_ITEMS.map((item) => item.action),
  'signOut',
  ...EDIT_STEPS,
] as const;

export type PageMenuAction = (typeof NEW_ITEM_MENU_ITEMS)[number]['action'] | 'signOut' | EditStep;

/** The items that a page may offer in the File Menu. The main process opens a new window by itself. */
export type FileMenuItem = 'newWindow' | Exclude<PageMenuAction, EditStep>;

export function isPageMenuAction(value: unknown): value is PageMenuAction {
  return (PAGE_MENU_ACTIONS as readonly unknown[]).includes(value);
}

export function isEditStep(value: unknown): value is EditStep {
  return (EDIT_STEPS as readonly unknown[]).includes(value);
}

export function isFileMenuItem(value: unknown): value is FileMenuItem {
  return value === 'newWindow' || (isPageMenuAction(value) && !isEditStep(value));
}
