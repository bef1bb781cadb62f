import type { Message } from '@velmora/core/conversation/message';
import { messagesOnScreen } from '@velmora/core/conversation/screen/streaming-merge';
import type { Timers } from '@velmora/core/time/timers';
import { isSameList } from '@velmora/core/value/is-same-list';
import type { LocalChatReader } from '@velmora/sync/local-chat-store/local-chat-reader';
import { createStore, type StoreApi } from 'zustand/vanilla';
import { type ConversationStreams, followConversationStreams } from './follow-conversation-streams';
import type { OverlaySlice } from './overlay-slice';

export interface LocalMessageState {
  /**
   * The synced rows of the open conversation, together with the overlay. The array stays the same if nothing has
   * changed.
   */
  messages: readonly Message[];
  loading: boolean;
  start(opened: LocalChatReader): void;
  dispose(): void;
}

export type LocalMessageStore = StoreApi<LocalMessageState>;

export interface LocalMessageSource extends Pick<
  ConversationStreams<readonly Message[]>,
  'tables' | 'read' | 'subscribe'
> {
  label: string;
}

interface ChatState extends Pick<OverlaySlice, 'overlay' | 'hiddenMessageIds'> {
  activeConversation: { id: string } | null;
}

/**
 * Overlay messages and hidden rows that the chat store has released. The chat store notices a synced row by its own
 * read, which may be faster than that of this store. So they stay as they were until the rows were read here too.
 */
interface Released {
  overlay: readonly Message[];
  hiddenIds: readonly string[];
}

export function createLocalMessageStore(
  chat: Pick<StoreApi<ChatState>, 'getState' | 'subscribe'>,
  source: LocalMessageSource,
  timers?: Pick<Timers, 'after'>,
): LocalMessageStore {
  let rows: readonly Message[] = [];
  let released: Released[] = [];
  let unsubscribe: (() => void) | null = null;

  const store = createStore<LocalMessageState>()(() => ({
    messages: [],
    loading: true,

    start(opened) {
      unsubscribe ??= chat.subscribe(followChat);
      const openId = openIdOf(chat.getState());
      follower.follow(openId);
      follower.start(opened);
      // A new chat has nothing to read, even if its first message was refused.
      show(openId !== null && store.getState().loading);
    },

    dispose() {
      unsubscribe?.();
      unsubscribe = null;
      released = [];
      follower.dispose();
    },
  }));

  const follower = followConversationStreams<{ messages: readonly Message[]; releasedBefore: Released[] }>(
    {
      name: source.label,
      tables: source.tables,
      subscribe: source.subscribe,
      async read(queries, conversationId, { onRecent, ...options }) {
        const releasedBefore = released;
        const messages = await source.read(queries, conversationId, {
          ...options,
          onRecent: (recent) => onRecent({ messages: recent, releasedBefore }),
        });
        return { messages, releasedBefore };
      },
      hasRows: ({ messages }) => messages.length > 0,
      onRows({ messages, releasedBefore }, loading) {
        rows = messages;
        released = released.filter((each) => !releasedBefore.includes(each));
        show(loading);
      },
      onLeave(conversationId) {
        rows = [];
        released = [];
        show(conversationId !== null);
      },
    },
    timers,
  );

  function followChat(state: ChatState, before: ChatState) {
    if (openIdOf(state) !== openIdOf(before)) return follower.follow(openIdOf(state));
    if (state.overlay === before.overlay && state.hiddenMessageIds === before.hiddenMessageIds) return;
    const justReleased = releasedBetween(before, state);
    if (justReleased) {
      released = [...released, justReleased];
      follower.readAgain();
    }
    show();
  }

  function show(loading = store.getState().loading) {
    const state = chat.getState();
    // A message that is sent again has the same row, and must not be shown twice.
    const isShownAgain = ({ realId }: Message) => state.overlay.some((message) => message.realId === realId);
    const stillShown = released.flatMap(({ overlay }) => overlay.filter((message) => !isShownAgain(message)));
    const next = messagesOnScreen(rows, [...stillShown, ...state.overlay], openIdOf(state), [
      ...released.flatMap((each) => each.hiddenIds),
      ...state.hiddenMessageIds,
    ]);
    const shown = store.getState();
    const messages = isSameList(next, shown.messages) ? shown.messages : next;
    if (messages !== shown.messages || loading !== shown.loading) store.setState({ messages, loading });
  }

  return store;
}

function releasedBetween(before: ChatState, state: ChatState): Released | null {
  const isHidden = (id: string) => state.hiddenMessageIds.includes(id);
  const overlay = before.overlay.filter(
    ({ id, realId, conversation_id }) =>
      conversation_id === openIdOf(state) &&
      realId &&
      !isHidden(realId) &&
      !state.overlay.some((kept) => kept.id === id),
  );
  const hiddenIds = before.hiddenMessageIds.filter((id) => !isHidden(id));
  return overlay.length > 0 || hiddenIds.length > 0 ? { overlay, hiddenIds } : null;
}

const openIdOf = (state: ChatState) => state.activeConversation?.id ?? null;
