import type { Conversation } from '@velmora/core/conversation/conversation';
import { type ChatAnswer, chatOf } from '@velmora/core/conversation/requests/conversation-shapes';
import { markConversationRead } from '@velmora/core/conversation/requests/conversation-requests';
import { createLatestGate } from '@velmora/core/async/latest-gate';
import type { LocalChatReader } from '@velmora/sync/local-chat-store/local-chat-reader';
import type { StateCreator } from 'zustand/vanilla';
import type { ChatParts } from '../../chat/chat-parts';
import type { OpenNewChat } from '../flows/create-internal-conversation';

export interface OpenConversationSlice {
  /** True once the person has left the conversation app, until they return. */
  isAway: boolean;
  activeConversation: Conversation | null;
  /** Shown while no conversation is open. */
  newChat: OpenNewChat | null;
  /** Whether a message is being sent in the open conversation. */
  sending: boolean;
  online: boolean;

  start(reader: LocalChatReader): void;
  dispose(): void;
  localChatStore(): LocalChatReader | null;

  /** Opens the conversation and marks it as read. Resolves when the site has responded. */
  selectConversation(conversation: Conversation | null | undefined): Promise<void>;
  /** Shows a conversation without marking it as read. Conversations that are being opened may still replace it. */
  setActiveConversation(conversation: Conversation | null): void;
  /** Applies the title and the metadata from a response, if that conversation is open. */
  applyUpdatedConversation(answer: ChatAnswer): void;
  clearActiveConversation(): void;
  markOpenConversationRead(): Promise<void>;

  /**
   * Used if opening a conversation takes time. The returned function returns false once something else was opened or
   * closed.
   */
  startPendingOpen(): () => boolean;
  dropPendingOpens(): void;
  /** Returns the function that must be called when the message was sent or has failed. */
  beginSend(conversationId: string): () => void;
}

export function createOpenConversationSlice({
  http,
  connectivity,
}: Pick<ChatParts, 'http' | 'connectivity'>): StateCreator<OpenConversationSlice> {
  const opens = createLatestGate();
  const sendsInFlight = new Set<{ conversationId: string }>();
  let reader: LocalChatReader | null = null;
  let stopFollowing: (() => void) | null = null;

  return (set, get) => {
    const putInPlace = (activeConversation: Conversation | null) => {
      const sending = [...sendsInFlight].some((send) => send.conversationId === activeConversation?.id);
      set({ activeConversation, sending });
    };

    return {
      isAway: false,
      activeConversation: null,
      newChat: null,
      sending: false,
      online: connectivity.isOnline(),

      start(opened) {
        reader = opened;
        if (stopFollowing) return;
        stopFollowing = connectivity.subscribe((online) => set({ online }));
        set({ online: connectivity.isOnline() });
      },
      dispose() {
        stopFollowing?.();
        stopFollowing = null;
      },
      localChatStore: () => reader,

      async selectConversation(conversation) {
        if (!conversation) return;
        opens.begin();
        if (conversation.id === get().activeConversation?.id) return;
        putInPlace(conversation);
        set({ newChat: null });
        await markConversationRead(http, conversation.id);
      },
      setActiveConversation: putInPlace,
      applyUpdatedConversation(answer) {
        const open = get().activeConversation;
        if (open?.id !== answer.id) return;
        const { title, metadata } = chatOf(answer, open);
        putInPlace({ ...open, title, metadata });
      },
      clearActiveConversation() {
        opens.begin();
        putInPlace(null);
        set({ newChat: null });
      },
      async markOpenConversationRead() {
        const open = get().activeConversation;
        if (open) await markConversationRead(http, open.id);
      },

      startPendingOpen: opens.begin,
      dropPendingOpens: () => void opens.begin(),
      beginSend(conversationId) {
        const send = { conversationId };
        sendsInFlight.add(send);
        putInPlace(get().activeConversation);
        return () => {
          sendsInFlight.delete(send);
          putInPlace(get().activeConversation);
        };
      },
    };
  };
}
