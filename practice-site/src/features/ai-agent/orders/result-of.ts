/*
 * Turns the answer to a tool's request into a result of a known shape, or into a `JobFailure` with
 * a sentence for the person. Callers can therefore use the return value without looking at the
 * outcome.
 */
import type { RequestAnswer } from '@velmora/core/platform/signed-request';
import * as v from 'valibot';
import { JobFailure } from '../work/job-failure';
import { code } from './markdown';

/**
 * Keyed by the `reason` of an answer. A reason without an entry still gets the general sentence in
 * `resultOf`.
 */
const REASON_WORDS: Record<string, string> = {
  rejected: '你沒有同意，所以這一步沒有做。',
  computer_offline: '電腦目前離線。請在那台電腦開啟 Velmora，再說一次。',
  expired: '電腦沒有在時間內回應。',
  cancelled: '這一步被中止了。',
  environment_gone: '這個環境已經刪除。',
  no_sandbox: '這個網站沒有雲端沙盒可以使用。',
  kind_not_carried: '這台電腦做不到這一步。',
  not_a_picked_folder: '這個資料夾不是在那台電腦上選的，請重新建立環境。',
  folder_missing: '環境的資料夾已經不在了。',
  outside_folder: '這個路徑在環境的資料夾外面。',
  not_found: '找不到這個檔案或資料夾。',
  not_a_file: '這不是一個檔案。',
  not_a_repository: '這個資料夾沒有 git。',
  uncommitted_changes: '資料夾裡有還沒 Commit 的變更。',
  no_default_branch: '找不到預設分支。',
  git_folder: '不能更動 .git 資料夾。',
  not_utf8: '這個檔案不是 UTF-8 的文字檔，不能修改。',
  not_found_text: '檔案裡沒有這段文字。',
  screen_not_allowed: '系統沒有允許 Velmora 錄製螢幕。',
  recording_busy: '這台電腦已經在錄影了。',
  cannot_record: '這台電腦無法錄影。',
  not_web: '只能開啟 http 或 https 的網址。',
  too_many_tabs: '分頁太多了，請先關掉幾個。',
  site_changed: '分頁已經換到別的網站。',
  no_tab: '分頁已經關閉。',
};

export const reasonWordsOf = (reason = ''): string | undefined => REASON_WORDS[reason];

/** Reads the result of a step that was done. Any other answer ends the job with a sentence that says why. */
export function resultOf<Shape extends v.GenericSchema>(
  answer: RequestAnswer,
  shape: Shape,
): v.InferOutput<Shape> {
  if (answer.outcome === 'done') {
    const parsed = v.safeParse(shape, answer.result);
    if (parsed.success) return parsed.output;
    // The step was done, but its result lacks what the caller needs, so the job ends here too.
    throw new JobFailure('電腦的回答我讀不懂。');
  }
  const { reason = '', result } = answer;
  // Prefers the answer's own message, then the reason, then the outcome. With outcome `failed`,
  // reason `x` and no message, the sentence ends in `x`; without a reason it ends in `failed`.
  const detail = typeof result?.message === 'string' ? result.message : reason;
  throw new JobFailure(reasonWordsOf(reason) ?? `這一步沒有做成：${code(detail || answer.outcome)}`);
}
