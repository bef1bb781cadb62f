import type { Conversation } from '@velmora/core/conversation/conversation';
import { markConversationRead } from '@velmora/core/conversation/requests/conversation-requests';
import { createLatestGate } from '@velmora/core/async/latest-gate';
import type { LocalChatReader } from '@velmora/sync/local-chat-store/local-chat-reader';
import type { StateCreator } from 'zustand/vanilla';
import type { ChatEnvironment } from '../../chat/chat-environment';

export interface OpenConversationSlice {
  activeConversation: Conversation | null;
  /** Whether a send into the open conversation is in flight. */
  sending: boolean;
  online: boolean;

  start(reader: LocalChatReader): void;
  dispose(): void;
  localChatStore(): LocalChatReader | null;

  /** Opens the conversation and reports it read. Resolves once the site has responded. */
  selectConversation(conversation: Conversation | null | undefined): Promise<void>;
  /** Puts a conversation in place without reporting it read and without ending the pending opens. */
  setActiveConversation(conversation: Conversation | null): void;
  /** Takes the title and the metadata from a response of the site, if that conversation is the open one. */
  applyUpdatedConversation(updated: Conversation): void;
  clearActiveConversation(): void;
  markOpenConversationRead(): Promise<void>;

  /** For an open that takes time. The check that it returns turns false once anything else opens or closes. */
  startPendingOpen(): () => boolean;
  dropPendingOpens(): void;
  /** Returns the function that ends this send. */
  beginSend(conversationId: string): () => void;
}

export function createOpenConversationSlice({
  http,
  connectivity,
}: Pick<ChatEnvironment, 'http' | 'connectivity'>): StateCreator<OpenConversationSlice> {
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
      activeConversation: null,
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
        await markConversationRead(http, conversation.id);
      },
      setActiveConversation: putInPlace,
      applyUpdatedConversation({ id, title, metadata }) {
        const open = get().activeConversation;
        if (open?.id === id) putInPlace({ ...open, title, metadata });
      },
      clearActiveConversation() {
        opens.begin();
        putInPlace(null);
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
