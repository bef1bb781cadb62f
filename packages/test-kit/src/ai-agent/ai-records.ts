/*
 * Makes AI conversations and messages for tests, where each test names only the fields it cares
 * about. Prompts and replies belong to conversation `A` by default.
 */
import { aiConversationShape } from '@velmora/core/ai-agent/requests/ai-conversation-shape';
import type { AiConversationFields, Conversation } from '@velmora/core/conversation/conversation';
import type { Message } from '@velmora/core/conversation/message';
import * as v from 'valibot';
import { messageWith } from '../chat-records';

type AiConversation = Conversation & AiConversationFields;

export function aiConversation(id: string, fields: Partial<AiConversation> = {}): AiConversation {
  // Only `id` and `type` go through the shape. `fields` are added afterwards, unchecked, and win.
  return { ...v.parse(aiConversationShape, { id, type: 'ai' }), ...fields };
}

export function aiPrompt(id: string, fields: Partial<Message> = {}): Message {
  return messageWith({ id, conversation_id: 'A', ...fields });
}

export function aiReply(id: string, fields: Partial<Message> = {}): Message {
  return aiPrompt(id, { sender_type: 'ai', sender_id: null, ...fields });
}
