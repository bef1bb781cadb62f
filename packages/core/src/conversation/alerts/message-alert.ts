import { cutText } from '../../cut-text';
import { tablesAsWords } from '../../markdown/tables-as-words';
import type { Message } from '../message';
import { attachmentCountWords } from '../message-preview';
import { workflowSenderName } from '../message-sender';
import { senderKindOf } from '../sender-types';

export function truncateMessage(content: string, maxLength = 50): string {
  return cutText(tablesAsWords(content).trim(), maxLength, '...');
}

export function notificationBody(message: Message): string {
  if (message.content) return truncateMessage(message.content);
  return attachmentCountWords(message) ?? '傳送了一則訊息';
}

export function notificationSenderName(message: Message): string {
  if (senderKindOf(message) === 'workflow') return workflowSenderName(message);
  return message.sender?.name || '未知用戶';
}

export function notificationTitle(message: Message): string {
  const name = notificationSenderName(message);
  return message.parent_id ? `${name} 回覆了訊息` : name;
}

/** The system keeps one notification for each tag, so a newer alert replaces the older one. */
export function notificationTag(message: Message): string {
  return message.parent_id ? `thread-${message.parent_id}` : conversationAlertTag(message.conversation_id);
}

export function conversationAlertTag(conversationId: string): string {
  return `conversation-${conversationId}`;
}
