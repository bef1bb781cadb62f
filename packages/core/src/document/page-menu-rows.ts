/*
 * Builds the rows of a page's menu in two steps. `pageMenuStateOf` turns the page, its settings
 * and the connection into plain flags, and `pageMenuRows` turns these flags and the given handlers
 * into rows. A row that the person's rights or the page's state rule out is missing, while a row
 * that only needs the connection stays visible but disabled.
 */
import type { ActionMenuAct, ActionMenuRow } from '../form/action-menu-row';
import { PAGE_SHARE_WORDS } from './page-share-rules';
import { canDeletePage, canEditPage, canManagePage } from './tree/page-rights';
import type { SidebarPageRow } from './tree/page-rows';

export interface PageMenuSettings {
  wideMode: boolean;
  smallText: boolean;
  keptOffline: boolean;
}

export type PageMenuState = ReturnType<typeof pageMenuStateOf>;

/**
 * A lock only takes away moving here. Import and the reading settings depend on the right to edit
 * alone, and archiving also needs a page that is not archived yet.
 */
export function pageMenuStateOf(page: SidebarPageRow, settings: PageMenuSettings, online: boolean) {
  const canEdit = canEditPage(page);
  return {
    isFavorite: page.is_favorite,
    locked: page.locked,
    wideMode: settings.wideMode,
    smallText: settings.smallText,
    keptOffline: settings.keptOffline,
    canMove: canEdit && !page.locked,
    canChangeReadingSettings: canEdit,
    canImport: canEdit,
    canArchive: canManagePage(page) && !page.archived,
    canDelete: canDeletePage(page),
    online,
  };
}

export type PageMenuHandler =
  | 'toggleFavorite'
  | 'openShare'
  | 'copyMarkdown'
  | 'copyLink'
  | 'move'
  | 'toggleLock'
  | 'toggleWideMode'
  | 'toggleSmallText'
  | 'toggleKeptOffline'
  | 'openExport'
  | 'openImport'
  | 'askDuplicate'
  | 'openHistory'
  | 'askArchive'
  | 'askDelete';

/**
 * These are the keys given to `act` below, so a key that is renamed there must be renamed here
 * too, or its row will be disabled offline.
 */
const ROWS_WORKING_OFFLINE: readonly string[] = ['copy-md', 'copy-link', 'offline', 'export'];

export const favoriteWords = (favorite: boolean) => (favorite ? '移除最愛' : '加入最愛');

/** A row without a function in `run` is left out, and so are dividers beside an empty group. */
export function pageMenuRows(
  state: PageMenuState,
  run: Partial<Record<PageMenuHandler, () => void>>,
): ActionMenuRow[] {
  // Keeps a missing handler as an undefined `run`, by which the filter at the end recognises the
  // rows to leave out. Offline, `move` is disabled because its key is not in the list above, while
  // `export` stays enabled.
  const act = (
    key: string,
    icon: ActionMenuAct['icon'],
    label: string,
    handler?: () => void,
  ): ActionMenuAct => ({
    key,
    icon,
    label,
    run: handler,
    disabled: !state.online && !ROWS_WORKING_OFFLINE.includes(key),
  });
  const toggle = (active: boolean, row: ActionMenuAct) => ({ ...row, toggle: true, active });
  const danger = (row: ActionMenuAct) => ({ ...row, danger: true });
  const { isFavorite, canChangeReadingSettings: maySet } = state;

  // A condition that fails puts `false` in the place of its row, and the first filter below
  // removes it.
  const groups: (ActionMenuAct | false)[][] = [
    [
      act('favorite', isFavorite ? 'starFilled' : 'star', favoriteWords(isFavorite), run.toggleFavorite),
      act('share', 'share', PAGE_SHARE_WORDS.title, run.openShare),
    ],
    [
      act('copy-md', 'copy', '複製 Markdown', run.copyMarkdown),
      act('copy-link', 'link', '複製連結', run.copyLink),
      state.canMove && act('move', 'swap', '移動文件', run.move),
    ],
    [
      toggle(state.locked, act('lock', 'lock', '鎖定頁面', run.toggleLock)),
      maySet && toggle(state.wideMode, act('wide', 'monitor', '寬版模式', run.toggleWideMode)),
      maySet && toggle(state.smallText, act('small', 'text', '縮小顯示', run.toggleSmallText)),
      toggle(state.keptOffline, act('offline', 'download', '離線可用', run.toggleKeptOffline)),
    ],
    [
      act('export', 'download', '匯出', run.openExport),
      state.canImport && act('import', 'upload', '匯入', run.openImport),
      act('duplicate', 'copy', '複製頁面', run.askDuplicate),
      act('history', 'history', '版本紀錄', run.openHistory),
    ],
    [
      state.canArchive && danger(act('archive', 'archive', '封存頁面', run.askArchive)),
      state.canDelete && danger(act('delete', 'trash', '刪除頁面', run.askDelete)),
    ],
  ];

  // Empty groups must go before the dividers are added, because the index decides who gets one. If
  // the first group loses both rows, the copy group moves to index 0 and the menu does not start
  // with a divider.
  return groups
    .map((group) => group.filter((row): row is ActionMenuAct => row && row.run !== undefined))
    .filter((group) => group.length > 0)
    .flatMap((group, index): ActionMenuRow[] => (index === 0 ? group : [{ divider: true }, ...group]));
}
