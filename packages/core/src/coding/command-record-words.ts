import { parseToDate, serverTimeMs } from '../time/time-words';
import { deviceTimeText } from '../time/device-time-text';
import type { CommandRecord } from './command-records';
import { noneWords } from '../async/read';

/** Joins the parts of a status line. */
export const STATUS_SEPARATOR = ' · ';

export const COMMAND_RECORD_WORDS = {
  title: '指令',
  empty: noneWords('這段對話還沒有執行過指令。'),
  background: '背景',
  showMore: '顯示更多',
  readFailed: '讀不到指令紀錄，請稍後再試。',
  folder: '資料夾',
  startedAt: '開始',
  endedAt: '結束',
  state: '狀態',
  reason: '原因',
  output: '輸出',
  noOutput: '（沒有輸出）',
  outputCut: '輸出太長，中間省略了一部分，只留開頭與結尾。',
  backgroundOutputCut: '輸出太長，有一部分沒有保存。',
  backgroundOutput: '這裡只有 agent 讀過的輸出。',
  states: { ended: '已結束', timed_out: '逾時', stopped: '已停止', not_run: '沒有執行' },
} as const;

export function outputCutWords(kind: CommandRecord['kind']): string {
  return kind === 'background' ? COMMAND_RECORD_WORDS.backgroundOutputCut : COMMAND_RECORD_WORDS.outputCut;
}

export const noOutputWords = (state: CommandRecord['state']) =>
  state === 'running' ? '（執行中，還沒有輸出）' : COMMAND_RECORD_WORDS.noOutput;

export const exitCodeWords = (exitCode: number) => `結束代碼 ${exitCode}`;

/** "2026/11/29 09:30:05" in the device's time zone. A text that is not a time is returned unchanged. */
export function commandRecordTime(iso: string): string {
  const moment = parseToDate(iso);
  return moment ? deviceTimeText(moment, '/') : iso;
}

/** The command's first line. */
export function commandRecordTitle(command: string): string {
  return command.trim().split(/\r?\n/)[0] || COMMAND_RECORD_WORDS.title;
}

/** The state as the list of commands shows it. */
export function commandStateWords(
  state: CommandRecord['state'],
  exitCode: number | null,
  startedAt: string,
  nowMs: number,
): string {
  if (state === 'running') return commandRunningWords((nowMs - (serverTimeMs(startedAt) ?? nowMs)) / 1000);
  return state === 'ended' && exitCode !== null
    ? exitCodeWords(exitCode)
    : COMMAND_RECORD_WORDS.states[state];
}

/**
 * The state in the window of one command. Unlike the list, it also shows the exit code of a command that was stopped or
 * timed out.
 */
export function recordWindowStateWords(
  state: CommandRecord['state'],
  exitCode: number | null,
  startedAt: string,
  nowMs: number,
): string {
  const words = commandStateWords(state, exitCode, startedAt, nowMs);
  return exitCode === null || state === 'ended' ? words : words + STATUS_SEPARATOR + exitCodeWords(exitCode);
}

function commandRunningWords(seconds: number): string {
  const whole = Math.max(0, Math.floor(seconds));
  return `執行中 · 已跑 ${whole < 60 ? `${whole} 秒` : `${Math.floor(whole / 60)} 分鐘`}`;
}
