import type { Message } from './message';
import { senderKindOf } from './sender-types';

type Sent = Pick<Message, 'id' | 'sender_type'>;

/** The index of the AI's last reply, or -1. */
export function lastReplyIndex(messages: readonly Sent[]): number {
  return messages.findLastIndex((message) => senderKindOf(message) === 'ai');
}

/** The index of the person's last message, or -1. */
export function lastPromptIndex(messages: readonly Sent[]): number {
  return messages.findLastIndex((message) => senderKindOf(message) === 'member');
}

/**
 * The ids of the messages that are deleted when a turn is repeated: everything after the turn's prompt and, with
 * `promptToo` (for an edit), the prompt itself. `messageId` is the prompt or any reply to it.
 */
export function deletedByRepeatingTurn(
  messages: readonly Sent[],
  messageId: string,
  promptToo = false,
): string[] {
  const asked = messages.findIndex((message) => message.id === messageId);
  if (asked < 0) return [];
  const prompt = lastPromptIndex(messages.slice(0, asked + 1));
  const firstDropped = prompt < 0 ? asked : prompt + (promptToo ? 0 : 1);
  return messages.slice(firstDropped).map((message) => message.id);
}
