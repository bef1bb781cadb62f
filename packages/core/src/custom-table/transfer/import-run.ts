/*
 * Turns an import run and its warnings into the lines that a person reads. The wording for fields
 * and options that may not be changed comes from the summary of a checked file, so both places say
 * it alike.
 */
import { isLongNumber } from '../../form/exact-number';
import { formatFullTime } from '../../time/time-words';
import { fieldNotEditableLine, optionNotEditableLine, shownText } from './import-summary';
import type { ImportRun, ImportWarning } from './transfer-endpoints';

/** Has no text for a status that this build does not know. */
export const IMPORT_STATUS_WORDS: Partial<Record<string, string>> = {
  queued: '等待匯入',
  running: '匯入中',
  finished: '已完成',
  failed: '匯入失敗',
};

export const importRunIsBusy = ({ status }: Pick<ImportRun, 'status'>): boolean =>
  status === 'queued' || status === 'running';

export const importRunWhen = ({ created_at: at }: Pick<ImportRun, 'created_at'>): string =>
  formatFullTime(at);

/**
 * Leaves out the part about options when none were added: 6 rows and 0 options give a sentence
 * about the 6 rows alone.
 */
export const importRunCountsLine = ({ counts: { rows, options } }: Pick<ImportRun, 'counts'>): string =>
  `新增了 ${rows} 筆資料${options > 0 ? `和 ${options} 個選項` : ''}。`;

/**
 * A kind that is unknown, or that lacks the field or detail its sentence needs, falls through to
 * the last line, which names whatever is present and the count.
 */
export function importWarningLine({ kind, field, detail, count }: ImportWarning): string {
  // A null part disappears together with its brackets.
  const named = (words: string | null) => (words === null ? '' : `「${shownText(words)}」`);
  if (kind === 'field_not_editable' && field !== null) return `${fieldNotEditableLine(field)} ${count} 次`;
  if (kind === 'option_not_editable' && detail !== null)
    return `${optionNotEditableLine(shownText(detail))} ${count} 次`;
  if (kind === 'value_not_taken')
    return `${named(field)}不能放${named(detail)}，那些格子會留空。${isLongNumber(detail ?? '') ? '太長的數字請改用「文字」欄位。' : ''} ${count} 次`;
  if (kind === 'line_not_read' && detail !== null) return `${detail}的格子比欄位多，沒有匯入。`;
  return `${named(field)}${named(detail)} ${count} 次`;
}
