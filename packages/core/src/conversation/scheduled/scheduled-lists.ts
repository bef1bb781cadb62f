import type { ScheduledMessage } from './scheduled-message';

type Messages = readonly ScheduledMessage[];

export interface ScheduledLineCounts {
  total: number;
  unsent: number;
}

/** The scheduled messages of the chat itself, without those for its threads. */
export function scheduledInChat(messages: Messages, conversationId: string): ScheduledMessage[] {
  return messages.filter((message) => message.conversationId === conversationId && !message.parentId);
}

export function scheduledInThread(messages: Messages, parentId: string): ScheduledMessage[] {
  return messages.filter((message) => message.parentId === parentId);
}

export function scheduledLineCounts(messages: Messages): ScheduledLineCounts {
  return { total: messages.length, unsent: messages.filter(({ status }) => status === 'unsent').length };
}

/** A message that is being sent still counts as waiting. */
export const waitingCount = (messages: Messages): number =>
  messages.filter(({ status }) => status !== 'unsent').length;
