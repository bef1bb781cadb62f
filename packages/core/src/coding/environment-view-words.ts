/*
 * Holds the fixed texts of the Side Panel's sections, and builds the one text that depends on a
 * file's size.
 */
import { sizeWords } from './local-folder-words';
import { noneWords } from '../async/read';

/** The texts of the Side Panel's sections 變更, 指令 and 檔案. */
export const ENVIRONMENT_VIEW_WORDS = {
  changes: '變更',
  files: '檔案',
  refresh: '重新整理',
  noChanges: noneWords('沒有還沒 commit 的變更。'),
  binaryDiff: '這是二進位檔案，不顯示差異。',
  emptyDiff: '這個檔案沒有可以顯示的差異。',
  diffCut: '差異太長，只顯示前面的部分。',
  emptyFolder: '這個資料夾是空的。',
  emptyFile: '這個檔案是空的。',
  moreEntries: '還有更多檔案沒有列出。',
  stop: '停止',
  stopQuestion: '要停止這個背景指令嗎？',
  stopConfirm: '停止背景指令',
} as const;

/**
 * `sizeWords` rounds up: 1,234 bytes are shown as "1.24 KB".
 */
export const binaryFileWords = (size: number) => `這是二進位檔案（${sizeWords(size)}），不顯示內容。`;
