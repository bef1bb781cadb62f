import type { LookOutcome } from '@velmora/core/ai-agent/conversation/ai-conversation-list';
import { createLatestGate } from '@velmora/core/async/latest-gate';
import type { Connectivity } from '@velmora/core/platform/platform-interfaces';
import { retryWhileNeeded } from '@velmora/core/platform/retry-while-needed';
import type { AiChatParts } from '../ai-chat-parts';
import type { AiConversationListStore } from '../list/ai-conversation-list-store';
import type { AiChatStore } from '../store/ai-chat-state';
import { followAddressedConversation } from './follow-addressed-conversation';

/**
 * While the chat waits for a conversation that could not be read, looks for it again whenever the connection returns,
 * and at intervals while the site cannot be reached. `ended` gets only the result of the newest attempt. Returns the
 * function that stops it.
 */
export function followAwaitedConversationOnline(
  parts: AiChatParts,
  chat: AiChatStore,
  listed: AiConversationListStore,
  ended: (outcome: LookOutcome, conversationId: string) => void,
): () => void {
  const looks = createLatestGate();
  let stopLooks = () => {};
  let stopped = false;

  /** Returns whether another attempt is needed. */
  const lookOnce = async (id: string) => {
    const isNewest = looks.begin();
    const outcome = await followAddressedConversation(parts, chat, listed, id, () => !stopped);
    if (!isNewest()) return true;
    ended(outcome, id);
    return outcome === 'offline' && chat.getState().awaitingConnection === id;
  };

  const lookWhileAwaited = (id: string) => {
    stopLooks();
    stopLooks = retryWhileNeeded(chatConnection(chat), () => lookOnce(id), parts.timers);
  };

  const unsubscribe = chat.subscribe(({ awaitingConnection: id, online }, before) => {
    if (id === null) return stopLooks();
    if (id !== before.awaitingConnection) {
      looks.begin();
      lookWhileAwaited(id);
    } else if (before.online && !online) {
      lookWhileAwaited(id);
    }
  });

  const { awaitingConnection, online } = chat.getState();
  if (awaitingConnection !== null && !online) lookWhileAwaited(awaitingConnection);

  return () => {
    stopped = true;
    looks.begin();
    stopLooks();
    unsubscribe();
  };
}

/** Follows `online` of the chat store, because `findAiConversation` asks the site only while that is true. */
function chatConnection(chat: AiChatStore): Connectivity {
  return {
    isOnline: () => chat.getState().online,
    subscribe: (listener) =>
      chat.subscribe(({ online }, before) => {
        if (online !== before.online) listener(online);
      }),
  };
}
