/*
 * Builds the words of a message's notification, namely its title and body, and the tag that
 * decides which older notification it replaces. The functions only read the message and, for
 * names, the caller's list of Agents. A reply in a thread differs from other messages in both its
 * title and its tag.
 */
import { cutText } from '../../text/cut-text';
import { storedToolApproval } from '../../ai-agent/approval/tool-approval';
import { waitingWordsOf } from '../../ai-agent/approval/waiting-question';
import { tablesAsWords } from '../../markdown/tables-as-words';
import { getAgentDisplayName, type NamedAgent } from '../chat-agents';
import type { Message } from '../message';
import { attachmentCountWords } from '../message-preview';
import { workflowSenderName } from '../message-sender';
import { senderKindOf } from '../sender-types';

/**
 * The tables become words before the cut, so the limit applies to the text that is shown. The trim
 * also comes first, so outer spaces use up none of it.
 */
export function truncateMessage(content: string, maxLength = 50): string {
  return cutText(tablesAsWords(content).trim(), maxLength, '...');
}

/**
 * A pending approval wins over the content, because the person has to act on it. With any other
 * status the body is the content, or the attachment count if the content is empty.
 */
export function notificationBody(message: Message, maxLength?: number): string {
  const approval = message.toolApproval ?? storedToolApproval(message);
  if (approval?.status === 'pending') return truncateMessage(waitingWordsOf(approval), maxLength);
  if (message.content) return truncateMessage(message.content, maxLength);
  return attachmentCountWords(message) ?? '傳送了一則訊息';
}

/** The sender of an AI reply is the Agent of its conversation, whose name is in `agents`. */
export function notificationSenderName(message: Message, agents: readonly NamedAgent[]): string {
  const kind = senderKindOf(message);
  if (kind === 'workflow') return workflowSenderName(message);
  // An empty name also counts as missing here, so the list of Agents is then asked.
  if (kind === 'ai') return message.sender?.name || getAgentDisplayName(message.sender?.id, agents);
  return message.sender?.name || '未知用戶';
}

export function notificationTitle(message: Message, agents: readonly NamedAgent[]): string {
  const name = notificationSenderName(message, agents);
  return message.parent_id ? `${name} 回覆了訊息` : name;
}

/** The system shows one notification per tag, so a newer one replaces the older one. */
export function notificationTag(message: Message): string {
  return message.parent_id ? `thread-${message.parent_id}` : conversationAlertTag(message.conversation_id);
}

export function conversationAlertTag(conversationId: string): string {
  return `conversation-${conversationId}`;
}
