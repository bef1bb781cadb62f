import type { Message } from './message';
import { senderKindOf } from './sender-types';

type Sent = Pick<Message, 'id' | 'sender_type'>;

/** Returns -1 when the AI has not replied yet. */
export function lastReplyIndex(messages: readonly Sent[]): number {
  return messages.findLastIndex((message) => senderKindOf(message) === 'ai');
}

/** Returns -1 when the person has not written yet. */
export function lastPromptIndex(messages: readonly Sent[]): number {
  return messages.findLastIndex((message) => senderKindOf(message) === 'member');
}

/**
 * The ids of the messages that asking a turn again takes down: everything after the turn's prompt, and
 * with `promptToo` (an edit) the prompt as well. `messageId` names the prompt or any reply to it.
 */
export function droppedByAskingAgain(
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
