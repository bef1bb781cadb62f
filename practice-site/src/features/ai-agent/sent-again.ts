import { isFromAI } from '@velmora/core/conversation/sender-types';
import { eventStream, type EventStream } from '../../kit/event-stream';
import type { Site } from '../../kit/site';
import { conversationRecord, messageRecord, messagesOf } from './conversations/records';
import type { AiMessageRow } from './rows';

/** Finds the message if it is already saved. A client sends it again with the same id if the response was lost. */
export const sentBefore = ({ tables }: Site, personId: string, clientId: string): AiMessageRow | undefined =>
  tables.ai_messages.find({ id: clientId, sender_id: personId });

/** Whether the prompt is the last message of a chat, and no reply to it is being written. */
export function hasNoReply({ tables }: Site, prompt: AiMessageRow): boolean {
  const conversationId = prompt.conversation_id!;
  const isTask = tables.ai_conversations.get(conversationId)!.mode === 'task';
  const isAtWork = tables.aiRuns.find({ conversationId }) !== undefined;
  return !isTask && !isAtWork && messagesOf(tables, conversationId).at(-1)?.id === prompt.id;
}

/** The stream for a message that was sent before. It ends with the reply that the first request has started. */
export function followReplyTo(site: Site, prompt: AiMessageRow): EventStream {
  const { tables } = site;
  const conversationId = prompt.conversation_id!;
  const conversation = conversationRecord(tables, conversationId);
  const message = messageRecord(prompt);

  return eventStream(async (events) => {
    events.send('conversation', conversation);
    if (conversation.mode === 'task')
      return events.send('task_started', { conversation_id: conversationId, message });
    events.send('user_message', message);
    const reply = await replyTo(site, prompt);
    if (reply) events.send('complete', messageRecord(reply));
  });
}

/** Waits for the reply's row. Returns undefined if the agent has ended its work without one. */
function replyTo({ tables }: Site, prompt: AiMessageRow): Promise<AiMessageRow | undefined> {
  const conversationId = prompt.conversation_id!;
  return new Promise((resolve) => {
    const look = () => {
      const messages = messagesOf(tables, conversationId);
      const reply = messages.slice(messages.findIndex(({ id }) => id === prompt.id) + 1).find(isFromAI);
      if (!reply && tables.aiRuns.find({ conversationId })) return;
      stopListening.forEach((stop) => stop());
      resolve(reply);
    };
    const stopListening = [tables.ai_messages.onChange(look), tables.aiRuns.onChange(look)];
    look();
  });
}
