/*
 * Adds the offered agents to the general chat parts.
 */
import type { OfferedAgent } from '@velmora/core/conversation/chat-config';
import type { ChatParts } from '../../chat/chat-parts';

export interface ConversationChatParts extends ChatParts {
  agents: readonly OfferedAgent[];
}
