/*
 * Adds the offered agents to the general chat environment.
 */
import type { OfferedAgent } from '@velmora/core/conversation/chat-config';
import type { ChatEnvironment } from '../../chat/chat-environment';

export interface ConversationChatEnvironment extends ChatEnvironment {
  agents: readonly OfferedAgent[];
}
