import type { TableViewKind } from './view-list-paths';

/** The name of each kind of view. It has a file of its own, because the frame of the workspace needs no other words. */
export const VIEW_WORDS: Record<TableViewKind, string> = {
  board: '看板',
  calendar: '行事曆',
  dataset: '資料集',
};
