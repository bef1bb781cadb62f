/**
 * Holds the texts of the formula editor and builds the line that reports an error in a formula.
 */
export const FORMULA_WORDS = {
  box: '公式',
  search: '搜尋欄位和函式',
  lists: '欄位和函式',
  fields: '欄位',
  functionsFailed: '讀不到函式。',
  empty: '請輸入公式。',
  checking: '檢查公式中…',
  /** Shown without a connection. The check is repeated automatically. */
  unchecked: '現在無法檢查公式，連上後會再檢查。公式檢查過才能儲存。',
  refused: '網站無法檢查這個公式，修改後會再檢查。公式檢查過才能儲存。',
  example: '例如',
  emptyValue: '（空白）',
} as const;

/**
 * Takes the fields of `problem` in a check's answer, except `length`.
 */
export const formulaProblemLine = ({
  line,
  column,
  message,
}: {
  line: number;
  column: number;
  message: string;
}) => `第 ${line} 行第 ${column} 個字：${message}`;
