import { useQuery } from '@tanstack/react-query';
import type { OfferedAgent } from '@velmora/core/conversation/chat-config';
import { useMemo } from 'react';
import { useAiAgentChatConfig } from '../chat/page/ai-chat-start-data';
import { useAiAgentChatStartup } from '../chat/page/ai-agent-chat-startup';
import { useAiChatApp } from '../chat/page/ai-chat-app';
import { agentDirectoryQuery } from './agent-directory-query';

/** All Agents of the person, in the order of the Agent Picker. */
export function useAgentDirectory(): OfferedAgent[] {
  const { loadAgentDirectory, notifications } = useAiAgentChatStartup();
  const { agents = [] } = useAiAgentChatConfig();
  return useQuery(agentDirectoryQuery(loadAgentDirectory, agents, notifications.knownAgents().readAt)).data;
}

/** The Agents that the current app offers for a new conversation. */
export function useOfferedAgents(): OfferedAgent[] {
  const { offeredAgentsOf } = useAiChatApp();
  const agents = useAgentDirectory();
  return useMemo(() => offeredAgentsOf(agents), [offeredAgentsOf, agents]);
}
