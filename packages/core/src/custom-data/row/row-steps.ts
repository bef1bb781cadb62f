import type { RowState } from '../../custom-table/row-filter/row-state';
import type { BoxRow, CustomDataRow } from './custom-data-row';
import { mayEditRow } from './reader-row';
import { rowLabel } from './row-label';

/** The actions in the tool bar of a row's dialog. */
export type RowToolBarStep =
  | 'change-table'
  | 'convert'
  | 'pin'
  | 'unpin'
  | 'archive'
  | 'unarchive'
  | 'share'
  | 'history'
  | 'trash';

export const ROW_TOOL_BAR_WORDS: Record<RowToolBarStep, string> = {
  'change-table': '更換資料表',
  convert: '轉為文件',
  pin: '釘選',
  unpin: '取消釘選',
  archive: '封存',
  unarchive: '取消封存',
  share: '分享與權限',
  history: '版本紀錄',
  trash: '丟到垃圾桶',
};

/** In the order of the tool bar. A new row has none until it is saved. */
export function rowToolBarSteps(
  row: Pick<BoxRow, 'pinned_at' | 'archived_at' | 'can_trash'>,
  mayEdit: boolean,
  isDraft: boolean,
): RowToolBarStep[] {
  if (isDraft) return [];
  const writing: RowToolBarStep[] = [
    'change-table',
    'convert',
    row.pinned_at ? 'unpin' : 'pin',
    row.archived_at ? 'unarchive' : 'archive',
  ];
  return [...(mayEdit ? writing : []), 'share', 'history', ...(row.can_trash ? (['trash'] as const) : [])];
}

/** The actions in the menu of a card, and in the dialog of a row in the trash. */
export type CardStep = 'togglePin' | 'archive' | 'unarchive' | 'trash' | 'restore' | 'forceDelete';

export const CARD_STEP_WORDS: Record<CardStep, (isPinned: boolean) => string> = {
  togglePin: (isPinned) => ROW_TOOL_BAR_WORDS[isPinned ? 'unpin' : 'pin'],
  archive: () => ROW_TOOL_BAR_WORDS.archive,
  unarchive: () => ROW_TOOL_BAR_WORDS.unarchive,
  trash: () => ROW_TOOL_BAR_WORDS.trash,
  restore: () => '還原',
  forceDelete: () => '永久刪除',
};

type StepsRow = Pick<CustomDataRow, 'field_access' | 'read_only' | 'can_trash' | 'can_delete_forever'>;

export function cardStepsOf(row: StepsRow, state: RowState): CardStep[] {
  // The trash lists only rows that the person may restore.
  if (state === 'trash') return row.can_delete_forever ? ['restore', 'forceDelete'] : ['restore'];
  const steps: CardStep[] = state === 'archive' ? ['unarchive'] : ['togglePin', 'archive'];
  return [...(mayEditRow(row) ? steps : []), ...(row.can_trash ? (['trash'] as const) : [])];
}

export const forceDeleteQuestionOf = (row: Parameters<typeof rowLabel>[0]) => ({
  title: `永久刪除「${rowLabel(row)}」？`,
  message: '此動作無法復原。',
  confirmLabel: CARD_STEP_WORDS.forceDelete(false),
});
