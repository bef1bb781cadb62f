import { readAiAgentAddress } from '@velmora/core/ai-agent/ai-agent-address';
import { agentsForConversation } from '@velmora/core/conversation/chat-agents';
import type {
  AiChatAddress,
  AiChatApp,
  GoToConversation,
} from '@velmora/hooks/ai-agent/chat/page/ai-chat-app';
import { useCallback } from 'react';
import { useAiAgentNavigation } from './frame/use-ai-agent-navigation';

/** What the shared AI chat needs from this app: its addresses, and the Agents that it offers. */
export const AI_AGENT_CHAT_APP: AiChatApp = {
  addressing: { openAt, useGo },
  offeredAgentsOf: agentsForConversation,
};

function openAt(pathname: string): AiChatAddress {
  const address = readAiAgentAddress(pathname);
  if (address.kind === 'redirect') return { kind: 'redirect' };
  return address.kind === 'page' && address.page.tab === 'conversation'
    ? { kind: 'page', conversationId: address.page.rowId, showsChat: true }
    : { kind: 'page', conversationId: null, showsChat: false };
}

function useGo(): GoToConversation {
  const go = useAiAgentNavigation();
  return useCallback((conversationId, options) => go('conversation', conversationId, options), [go]);
}
