/*
 * Gathers what the task panel needs from the chat, the task rows and the site's pages, and has
 * `taskPanelParts` build the parts from it. The hooks run on every render, also with no task open;
 * only the last step tells the two cases apart.
 */
import { useMemo } from 'react';

import {
  openTaskConversationId,
  taskPanelSharePath,
} from '@velmora/core/ai-agent/conversation/ai-conversation';
import { useAiChat, useAiChatStores } from '@velmora/hooks/ai-agent/chat/ai-chat-context';
import { useModelWords } from '@velmora/hooks/ai-agent/chat/page/use-model-words';
import { useTaskPanel } from '@velmora/hooks/ai-agent/chat/visit/visit-store-hooks';
import { useSitePages } from '@velmora/hooks/platform/platform-context';

import type { SidePanelPart } from '../side-panel/side-panel-parts';
import { taskPanelParts } from './task-panel-parts';

/** Returns no part unless a Task Conversation is open. */
export function useAiTaskPanelParts(): SidePanelPart[] {
  const personId = useAiChatStores().parts.currentUser.id;
  const conversationId = useAiChat(openTaskConversationId);
  const creatorId = useAiChat((state) => state.activeConversation?.creator_id ?? null);
  const goals = useTaskPanel((state) => state.goals);
  const groups = useTaskPanel((state) => state.subtasksByGoal);
  const outputs = useTaskPanel((state) => state.outputs);
  const contextItems = useTaskPanel((state) => state.contextItems);
  const loading = useTaskPanel((state) => state.loading);
  const modelWords = useModelWords();
  const sitePages = useSitePages();

  const sharePath = taskPanelSharePath(conversationId, creatorId, personId);
  // A missing share path passes through unchanged, and `taskPanelParts` then goes on to the
  // loading state or the lists.
  const sharePageAddress = sharePath && sitePages.address(sharePath);

  // The array keeps its identity until one of the dependencies changes. A value newly passed to
  // `taskPanelParts` must be added to the dependencies too, or the panel keeps showing the old
  // one.
  return useMemo(
    () =>
      conversationId === null
        ? []
        : taskPanelParts({
            conversationId,
            goals,
            groups,
            outputs,
            contextItems,
            loading,
            modelWords,
            sharePageAddress,
          }),
    [conversationId, goals, groups, outputs, contextItems, loading, modelWords, sharePageAddress],
  );
}
