import type { Conversation } from '@velmora/core/conversation/conversation';
import { createConversation } from '@velmora/core/conversation/requests/conversation-requests';
import { failedWords } from '@velmora/core/http/failure-lines';
import { afterComposition } from '@velmora/core/web/keyboard/word-composition';
import { readConversations } from '@velmora/sync/conversation/conversation-reads';
import { createStore } from 'zustand/vanilla';
import type { ChatParts } from '../../chat/chat-parts';
import type { ConversationChatStore } from '../chat/conversation-chat-store';

export interface NewInternalChat {
  participantIds: readonly string[];
  isGroup: boolean;
  /** The name of a group. May be empty. */
  title: string;
  /** Shown until the site has created the conversation. */
  shownTitle: string;
}

/** A chat that is on the screen although the site has not created its conversation yet. */
export interface OpenNewChat {
  title: string;
  /** The key under which the text of its send box is kept. */
  box: string;
  created: Promise<Conversation>;
  /** Why the last attempt has failed. */
  failure: string | null;
  tryAgain(): void;
}

/**
 * For each new conversation, the keys under which the text of its send box was kept before. A one-on-one that exists may
 * have several, because it can be created again before it was opened. The person may have left the app by the time the
 * site has created it, so this belongs to no visit.
 */
export const firstBoxes = createStore<Readonly<Record<string, readonly string[]>>>(() => ({}));

/**
 * Opens the chat at once. When the site has created it, its conversation takes its place, unless the person has opened
 * something else. If the request fails and the person leaves the chat, or has already left it, `onMissedFailure` is
 * called. Its `tryAgain` brings the chat back with all that was written in its `box`. If the person is in another app
 * when the response arrives, the caller has to open the created conversation.
 */
export function createInternalConversation(
  { http, currentUser }: Pick<ChatParts, 'http' | 'currentUser'>,
  chat: ConversationChatStore,
  { participantIds, isGroup, title, shownTitle }: NewInternalChat,
  onMissedFailure: (words: string, tryAgain: () => Promise<Conversation>, box: string) => void,
): void {
  const box = `new:${crypto.randomUUID()}`;
  const asked = { type: 'internal', title: isGroup ? title : undefined, participantIds, isGroup } as const;
  const readSynced = async () => {
    const reader = chat.getState().localChatStore();
    return reader ? readConversations(reader.queryBuilder(), currentUser.id) : [];
  };

  let stopFollowing = () => {};
  function create(): Promise<Conversation> {
    stopFollowing();
    chat.getState().clearActiveConversation();
    const created = createConversation(http, asked, readSynced);
    const newChat = { title: shownTitle, box, created, failure: null, tryAgain: () => void create() };
    chat.setState({ newChat });
    const isOpen = () => {
      const { isAway, newChat: shown } = chat.getState();
      return !isAway && shown?.created === created;
    };
    created.then(
      (made) => {
        firstBoxes.setState((boxes) => ({ [made.id]: [...(boxes[made.id] ?? []), box] }));
        // The text moves to the send box of the conversation, which would interrupt a word that is being composed.
        afterComposition(() => {
          // oxlint-disable-next-line velmora/late-move -- the person is still in this chat.
          if (isOpen()) void chat.getState().selectConversation(made);
        });
      },
      (error: unknown) => {
        const failure = failedWords(error, '無法建立對話，請稍後再試');
        if (!isOpen()) return onMissedFailure(failure, create, box);
        chat.setState({ newChat: { ...newChat, failure } });
        stopFollowing = chat.subscribe(() => {
          if (isOpen()) return;
          stopFollowing();
          onMissedFailure(failure, create, box);
        });
      },
    );
    return created;
  }
  void create();
}
