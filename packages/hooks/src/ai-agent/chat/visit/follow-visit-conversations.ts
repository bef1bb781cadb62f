/*
 * Points the task panel and the earlier summary at the open conversation, again after each change
 * of the chat store, and stops reading aloud when another conversation opens. The returned
 * function only ends the subscriptions; the two stores themselves are disposed separately.
 */
import { openTaskConversationId } from '@velmora/core/ai-agent/conversation/ai-conversation';
import type { LocalChatReader } from '@velmora/sync/local-chat-store/local-chat-reader';
import type { AiChatState, AiChatStore } from '../store/ai-chat-state';
import type { AiChatVisitStores } from './ai-chat-visit-stores';
import { followKeptEnvironmentPick } from './follow-kept-environment-pick';

/** Makes the stores of the visit follow the open conversation. `endVisitFollowers` stops them. */
export function followVisitConversations(
  chat: AiChatStore,
  stores: AiChatVisitStores,
  reader: LocalChatReader,
): () => void {
  const { taskPanel, earlierSummary, readAloud } = stores;
  const followOpen = () => {
    taskPanel.getState().follow(openTaskConversationId(chat.getState()));
    earlierSummary.getState().follow(openIdOf(chat.getState()));
  };

  // Runs before the two `start` calls below, so both stores already know their conversation when
  // they get the reader.
  followOpen();
  const unsubscribe = chat.subscribe((state, before) => {
    followOpen();
    // Compares ids, not objects: a new star on the open conversation replaces the object but must
    // not interrupt the sound.
    if (openIdOf(state) !== openIdOf(before)) readAloud?.getState().stop();
  });
  taskPanel.getState().start(reader);
  earlierSummary.getState().start(reader);
  const stopPickFollow = followKeptEnvironmentPick(chat, stores);

  return () => {
    unsubscribe();
    stopPickFollow();
  };
}

/**
 * The session also calls this before the first start, because `start` begins with `dispose`.
 */
export function endVisitFollowers({ taskPanel, earlierSummary }: AiChatVisitStores): void {
  taskPanel.getState().dispose();
  earlierSummary.getState().dispose();
}

const openIdOf = (state: AiChatState) => state.activeConversation?.id ?? null;
