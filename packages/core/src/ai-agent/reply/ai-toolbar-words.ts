/*
 * Holds the toolbar texts of an AI reply and builds the caption that names its model.
 */
import type { MessageRun } from '../model-words';

export const AI_TOOLBAR_WORDS = {
  copy: '複製',
  copied: '已複製',
  readAloud: '朗讀',
  stopReading: '停止朗讀',
  continue: '接續對話',
  continuing: '正在接續另一則回覆',
  askAgain: '重新產生',
  edit: '編輯',
  readingFailed: '無法朗讀這則回覆。',
};

export function runCaptionOf({ model, thinkingLevel }: MessageRun): string {
  // Without a level, the separator is left out too.
  return thinkingLevel ? `${model.label} · ${thinkingLevel}` : model.label;
}
