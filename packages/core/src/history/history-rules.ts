/*
 * Holds the texts of the version history and turns the result of a restore, or the error that
 * stopped it, into what a person is told.
 */
import { messageForPerson } from '../http/failure-lines';
import type { RestoreAnswer } from './history-record';
import { noneWords } from '../async/read';

export const HISTORY_TITLE = '版本紀錄';
export const NO_HISTORY_RECORDS = noneWords('還沒有版本紀錄。');
export const HISTORY_UNREAD = '讀不到版本紀錄。';
export const RECORD_UNREAD = '讀不到這個版本。';
const RESTORE_FAILED = '還原失敗';
export const RESTORE_LABEL = '還原成這個版本';
export const RESTORE_CONFIRM_LABEL = '還原';
export const RESTORE_OVER_UNSAVED = '表單裡有還沒儲存的改動，還原會把它們換掉。確定要還原嗎？';
export const RESTORE_ASK = '確定要還原成這個版本嗎？';
export const RESTORE_SKIPPED_LEAD = '有些部分現在不能用了，所以沒有還原：';
export const RESTORE_NOTHING_TO_DO = '目前的內容已經和這個版本一樣，沒有需要還原的地方。';

export interface RestoreOutcome {
  skipped: readonly string[];
  /**
   * A null `record` alone is not enough: if parts were skipped, the item may still differ from the
   * version, so this stays false.
   */
  nothingToDo: boolean;
}

export const restoreOutcome = ({ record, skipped }: RestoreAnswer): RestoreOutcome => ({
  skipped,
  nothingToDo: record === null && skipped.length === 0,
});

/**
 * For an error of the restore request itself, while `beforeRestoreRefusal` is for one thrown
 * before it.
 */
export const restoreRefusalReason = (error: unknown): string => messageForPerson(error, RESTORE_FAILED);

/** The step before a restore can refuse it by throwing an error, whose message is shown to the person. */
export const beforeRestoreRefusal = (error: unknown): string =>
  (error instanceof Error && error.message) || RESTORE_FAILED;
