/*
 * Makes conversations and messages for tests by parsing a minimal record with the program's own
 * shapes, so whatever the shapes fill in is there too.
 */
import { aiConversationShape } from '@velmora/core/ai-agent/requests/ai-conversation-shape';
import type { Conversation } from '@velmora/core/conversation/conversation';
import type { Message } from '@velmora/core/conversation/message';
import { messageShape } from '@velmora/core/conversation/requests/conversation-shapes';
import { USER_PARTICIPANT_TYPE } from '@velmora/core/conversation/sender-types';
import * as v from 'valibot';

export function aiConversation(id: string, fields: Partial<Conversation> = {}): Conversation {
  // `fields` are laid over the parsed result, so the shape does not check them.
  return { ...v.parse(aiConversationShape, { id, type: 'ai' }), ...fields };
}

export function aiReply(id: string, fields: Partial<Message> = {}): Message {
  return { ...v.parse(messageShape, { id, conversation_id: 'A', sender_type: 'ai' }), ...fields };
}

export function aiPrompt(id: string, fields: Partial<Message> = {}): Message {
  // `fields` come last, so they can replace even the sender type.
  return aiReply(id, { sender_type: USER_PARTICIPANT_TYPE, ...fields });
}
