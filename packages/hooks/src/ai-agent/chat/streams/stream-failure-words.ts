import { isNetworkFailure, mayHaveBeenDone, siteMessageOf } from '@velmora/core/http/request-failures';

// The texts that are shown instead of a reply that failed.

export const STREAM_CUT_WORDS = '連線中斷，不確定回覆寫完了沒有。';

export function streamErrorContent(sentence: string): string {
  return `回覆失敗：${sentence}`;
}

export function streamFailureContent(error: unknown): string {
  if (isNetworkFailure(error) || mayHaveBeenDone(error)) return STREAM_CUT_WORDS;
  const sentence = siteMessageOf(error);
  return sentence ? streamErrorContent(sentence) : '回覆失敗，請再試一次。';
}
