/*
 * Holds the Chinese texts for managing favourites, including the question before a deletion.
 */
import { noneWords } from '../../async/read';

export const MEDIA_CONFIRM = '確定';

export const FAVORITE_WORDS = {
  add: '新增蒐藏庫',
  namePlaceholder: '請輸入蒐藏庫名稱',
  loading: '載入中...',
  failed: '蒐藏庫讀不到，請再試一次。',
  empty: noneWords('還沒有蒐藏庫'),
  emptyHint: '建立蒐藏庫，把資源分門別類收好。',
  permissions: '權限',
  edit: '編輯',
  delete: '刪除',
  save: '儲存',
  cancel: '取消',
  notRenamed: '剛才輸入的名稱沒有儲存',
  copyName: '複製名稱',
  deleteTitle: '刪除蒐藏庫',
  noGrants: noneWords('還沒有加入任何對象。只有擁有者看得到這個蒐藏庫和裡面的資源。'),
  moveNote: noneWords('裡面的資源會一起移過去。'),
} as const;

/**
 * The question promises that the assets survive and become uncategorized, so it must change if
 * deletion ever removes them.
 */
export const deleteFavoriteQuestion = (name: string) =>
  `要刪除「${name}」嗎？裡面的資源不會刪除，會回到「未分類」。`;
