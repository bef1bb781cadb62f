import { cutText } from '../text/cut-text';
import { tablesAsWords } from '../markdown/tables-as-words';
import type { Conversation } from './conversation';
import type { Message } from './message';

// oxlint-disable-next-line velmora/none-words-need-read -- only shown for a conversation that was read
const NO_MESSAGE_WORDS = '尚無訊息';

export function previewFromMessage(
  message: Pick<Message, 'content' | 'pics' | 'files'>,
  maxLength: number,
): string {
  const words = tablesAsWords(message.content).trim();
  return words ? cutText(words, maxLength, '...') : (attachmentCountWords(message) ?? NO_MESSAGE_WORDS);
}

/** The number of pictures and files, for a message without text. Null if it has none. */
export function attachmentCountWords(message: Pick<Message, 'pics' | 'files'>): string | null {
  const counts = [
    message.pics.length > 0 && `${message.pics.length} 張圖片`,
    message.files.length > 0 && `${message.files.length} 個附件`,
  ].filter(Boolean);
  return counts.length > 0 ? `傳送了 ${counts.join('和 ')}` : null;
}

/**
 * The site's preview is preferred, because the device may only have older messages. It also belongs to the message of
 * `lastMessageSenderOf`, which decides whether the preview is hidden because its sender is blocked.
 */
export function getLastMessagePreview(conversation: Conversation, maxLength: number): string {
  const preview = tablesAsWords(conversation.last_message_preview ?? '').trim();
  if (preview) return cutText(preview, maxLength, '...');
  const [latest] = conversation.latest_message;
  if (latest) return previewFromMessage(latest, maxLength);
  // There are messages, but they may not be on this device.
  return conversation.last_message_at ? '' : NO_MESSAGE_WORDS;
}

/** Null for a row that was stored before the site sent the sender. */
export function lastMessageSenderOf(
  conversation: Conversation,
): Pick<Message, 'sender_type' | 'sender_id'> | null {
  const { last_message_sender_type: type, last_message_sender_id: id } = conversation;
  return type ? { sender_type: type, sender_id: id ?? null } : null;
}
