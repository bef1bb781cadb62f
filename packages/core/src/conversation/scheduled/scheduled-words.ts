/*
 * Builds the Chinese texts for scheduled messages: the line with their counts, the rows of the
 * list and the reason a message was not sent. The functions only turn the given values into words,
 * and some return null or an empty string where there is nothing to show.
 */
import { noneWords } from '../../async/read';
import type { ScheduledLineCounts } from './scheduled-lists';
import type { ScheduledMessage } from './scheduled-message';
import { sendTimeWords } from './send-time';

export const SCHEDULED_MESSAGES_WORDS = '排程訊息';
export const EDIT_SCHEDULED_TITLE = '編輯排程訊息';
export const NO_SCHEDULED_MESSAGE_WORDS = noneWords('沒有排程訊息');
export const CHAT_NOT_LISTED_WORDS = '不在列表中的對話';

export function willSendWords(sendAt: string, zone: string): string {
  return `訊息將在 ${sendTimeWords(sendAt, zone)} 送出`;
}

export function scheduledLineWords({ total, unsent }: ScheduledLineCounts): {
  count: string;
  unsent: string | null;
} {
  // With a total of 3 and 1 unsent, this gives "查看 3 則排程訊息" and "1 則未送出". With none unsent, the
  // second is null.
  return { count: `查看 ${total} 則排程訊息`, unsent: unsent > 0 ? `${unsent} 則未送出` : null };
}

export function rowChatNameOf(chatName: string, { parentId }: Pick<ScheduledMessage, 'parentId'>): string {
  return parentId ? `${chatName} 的回覆串` : chatName;
}

export function firstLineOf({ content }: Pick<ScheduledMessage, 'content'>): string {
  // Trimming comes first, so that blank lines at the start don't count as the first line.
  return content.trim().split('\n', 1)[0] || '（沒有文字）';
}

/** The number of pictures and files. Empty if there are none. */
export function attachmentLineOf({ pics, files }: Pick<ScheduledMessage, 'pics' | 'files'>): string {
  // A count of zero leaves `false`, which the filter drops, so the separator stands only between
  // two real parts.
  return [pics.length > 0 && `${pics.length} 張圖片`, files.length > 0 && `${files.length} 個檔案`]
    .filter(Boolean)
    .join('、');
}

export function unsentWords({
  status,
  unsentReason,
}: Pick<ScheduledMessage, 'status' | 'unsentReason'>): string | null {
  if (status !== 'unsent') return null;
  return unsentReason ? `未送出：${unsentReason}` : '未送出';
}
