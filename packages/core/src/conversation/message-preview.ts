import { cutText } from '../text/cut-text';
import { tablesAsWords } from '../markdown/tables-as-words';
import type { Conversation } from './conversation';
import type { Message } from './message';

// oxlint-disable-next-line velmora/none-words-need-read -- said of a conversation in which nobody has written
const NO_MESSAGE_WORDS = '尚無訊息';

export function previewFromMessage(
  message: Pick<Message, 'content' | 'pics' | 'files'>,
  maxLength: number,
): string {
  const words = tablesAsWords(message.content).trim();
  return words ? cutText(words, maxLength, '...') : (attachmentCountWords(message) ?? NO_MESSAGE_WORDS);
}

/** What stands for a message without words. Null when nothing is attached. */
export function attachmentCountWords(message: Pick<Message, 'pics' | 'files'>): string | null {
  const counts = [
    message.pics.length > 0 && `${message.pics.length} 張圖片`,
    message.files.length > 0 && `${message.files.length} 個附件`,
  ].filter(Boolean);
  return counts.length > 0 ? `傳送了 ${counts.join('和 ')}` : null;
}

/**
 * The site's preview comes first. The device may hold only older messages of a conversation, and the
 * preview belongs to the same message as `lastMessageSenderOf`, by which a blocked sender is hidden.
 */
export function getLastMessagePreview(conversation: Conversation, maxLength: number): string {
  const preview = tablesAsWords(conversation.last_message_preview ?? '').trim();
  if (preview) return cutText(preview, maxLength, '...');
  const [latest] = conversation.latest_message;
  if (latest) return previewFromMessage(latest, maxLength);
  // Its messages may not be on this device.
  return conversation.last_message_at ? '' : NO_MESSAGE_WORDS;
}

/** Null for a row that was kept from before the site wrote the sender. */
export function lastMessageSenderOf(
  conversation: Conversation,
): Pick<Message, 'sender_type' | 'sender_id'> | null {
  const { last_message_sender_type: type, last_message_sender_id: id } = conversation;
  return type ? { sender_type: type, sender_id: id ?? null } : null;
}
