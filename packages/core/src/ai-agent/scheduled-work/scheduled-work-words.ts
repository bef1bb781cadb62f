/*
 * Holds the texts of scheduled work and builds the line that tells when a row runs next.
 */
import { parseToDate } from '../../time/time-words';
import { EMPTY_CELL } from '../../list-table/cell-text';
import { deviceTimeText } from '../../time/device-time-text';
import type { ScheduledWorkRow } from './scheduled-work-endpoints';
import { noneWords } from '../../async/read';

export const SCHEDULED_WORK_TITLE = '排程工作';
export const NEW_SCHEDULED_WORK = '新增排程工作';
export const SAVE_SCHEDULED_WORK = '儲存';
export const DELETE_SCHEDULED_WORK = '刪除';
export const OPEN_IN_WORKFLOW = '在工作流中開啟';
export const CONVERSATION_DELETED = '對話已刪除';

export const SCHEDULED_WORK_LIST_READ_FAILED = '無法載入排程工作。';
export const SCHEDULED_WORK_SAVE_FAILED = '沒有存起來，請再試一次。';
export const DELETE_FAILED = '無法刪除這個排程工作，請再試一次。';
export const SCHEDULED_WORK_LEAVE_QUESTION = '這個排程工作還有沒儲存的變更，確定要離開嗎？';

export const deleteScheduledWorkQuestion = (name: string) =>
  `要刪除「${name}」嗎？它在「工作流」裡的流程也會一起刪除。`;

/**
 * The keys are the names of the form's fields. Nothing here makes the compiler ask for a label
 * when a field is added to the form.
 */
export const SCHEDULED_WORK_FIELD_LABELS = {
  name: '名稱',
  request: '每次要 AI 做什麼',
  mode: '排程模式',
  everyCount: '間隔',
  everyUnit: '單位',
  atHour: '時',
  atMinute: '分',
  weekdays: '星期',
  cron: 'Cron 運算式',
  timeZone: '時區',
} as const;

export const TIME_ZONE_HELP = '排程依這個時區的時間執行，例如 Asia/Taipei。';
export const CRON_HELP = '依序是分、時、日、月、星期，例如 0 9 * * 1-5 是週一到週五的 9:00。';
export const CONVERSATION_FIELD_LABEL = '寫進哪段對話';
export const PICK_A_CONVERSATION = '選擇一段對話';
export const NO_CONVERSATION_TO_WRITE_INTO = noneWords(
  '還沒有可以寫入的對話。請先到「對話」分頁開始一段對話。',
);
export const CONVERSATIONS_NOT_READ = '讀不到可以寫入的對話。';
export const UNTITLED_CONVERSATION = '未命名的對話';

/** The time is written to the minute, in the device's time zone. */
export function scheduledWorkNextLine(row: Pick<ScheduledWorkRow, 'is_active' | 'next_run_at'>): string {
  // This comes before the time is read, so a row that is switched off shows no next run even if it
  // still has a next_run_at.
  if (!row.is_active) return '未啟用';

  const next = parseToDate(row.next_run_at);
  // The slice cuts the last three characters whatever the seconds are, so a text that ends in
  // 09:00:30 would end in 09:00. It relies on the device time ending in seconds of two digits.
  return `下一次：${next ? deviceTimeText(next).slice(0, -':00'.length) : EMPTY_CELL}`;
}
