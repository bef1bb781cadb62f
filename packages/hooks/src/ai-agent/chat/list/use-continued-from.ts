/*
 * Derives the line about the conversation that the open one continues, from the open conversation,
 * the synced list and the Agents, and computes it again only when one of these is a different
 * object.
 */
import {
  type ContinuedFromLine,
  continuedFromLineOf,
} from '@velmora/core/ai-agent/conversation/continued-from';
import type { NamedAgent } from '@velmora/core/conversation/chat-agents';
import { useMemo } from 'react';
import { useAiChat } from '../ai-chat-context';
import { useAiConversationList } from '../visit/visit-store-hooks';

export function useContinuedFrom(agents: readonly NamedAgent[]): ContinuedFromLine | null {
  const open = useAiChat((state) => state.activeConversation);
  const synced = useAiConversationList((state) => state.conversations);
  return useMemo(() => continuedFromLineOf(open, synced, agents), [open, synced, agents]);
}
