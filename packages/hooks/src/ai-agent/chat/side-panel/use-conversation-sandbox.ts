import { useQuery } from '@tanstack/react-query';
import { useEffect, useRef } from 'react';

import {
  type ConversationSandbox,
  conversationSandboxKey,
  readConversationSandbox,
  setupRunReadAgainMs,
} from '@velmora/core/ai-agent/environments/conversation-sandbox';
import type { EnvironmentView } from '@velmora/core/ai-agent/environments/environment-view';
import { hasReadyingSubtask } from '@velmora/core/ai-agent/task/subtask-groups';

import { useAiChat, useAiChatStores } from '../ai-chat-context';
import { useTaskPanel } from '../visit/visit-store-hooks';

/** The sandbox of the open conversation. Null if it does not run in a Cloud Environment, or has not been read yet. */
export function useConversationSandbox(
  environment: Pick<EnvironmentView, 'kind'> | null,
): ConversationSandbox | null {
  const { http } = useAiChatStores().parts;
  const conversationId = useAiChat((state) => state.activeConversation?.id ?? '');
  const online = useAiChat((state) => state.online);
  const readying = useTaskPanel((state) => hasReadyingSubtask(state.subtasksByGoal));
  const isCloud = environment?.kind === 'cloud';
  const enabled = isCloud && conversationId !== '' && online;

  const { data, refetch } = useQuery({
    queryKey: conversationSandboxKey(conversationId),
    queryFn: () => readConversationSandbox(http, conversationId),
    enabled,
    refetchInterval: ({ state }) => setupRunReadAgainMs(state.data ?? null, readying, Date.now()),
  });

  // A short Setup Run may begin and end between two reads, so the sandbox is read once more when `readying` ends.
  const wasReadying = useRef(readying);
  useEffect(() => {
    if (wasReadying.current && !readying && enabled) void refetch();
    wasReadying.current = readying;
  }, [readying, enabled, refetch]);

  return isCloud ? (data ?? null) : null;
}
