/*
 * Holds the words of the menu for sorting and grouping; the limit in `mostLines` comes from
 * `MOST_SORT_LINES`, so the text follows the rule that `canSortMore` applies.
 */
import { MOST_SORT_LINES } from './sort-line';

export const SORT_MENU_WORDS = {
  sort: '排序',
  hint: '設定排序和群組',
  /** Shown when no more lines can be activated. */
  mostLines: `最多依 ${MOST_SORT_LINES} 個欄位排序`,
  clear: '清除排序',
  group: '群組',
  groupField: '群組欄位',
  groupOrder: '群組排序',
  hideEmpty: '隱藏空的群組',
  hideGroup: '隱藏這個群組',
  showGroup: '顯示這個群組',
  fold: '收合群組',
  unfold: '展開群組',
};

export const NO_GROUPING_WORD = '不使用';

export const GROUP_HEADING_WORDS = { more: '載入更多' };

export const groupCountWords = (count: number): string => `${count} 列`;
