import { mergeConversationRows } from '@velmora/core/conversation/list/merge-conversation-rows';
import type { Message } from '@velmora/core/conversation/message';
import { sendThreadReply } from '@velmora/core/conversation/requests/message-requests';
import { repliesOnScreen } from '@velmora/core/conversation/screen/streaming-merge';
import type { ChatSend, SendOutcome } from '@velmora/core/conversation/send-box/chat-send';
import { holdsSameData } from '@velmora/core/value/holds-same-data';
import type { OneReadAtATime } from '@velmora/core/async/one-read-at-a-time';
import { systemTimers, type Timers } from '@velmora/core/time/timers';
import { atPress } from '@velmora/core/web/press/at-press';
import { queryMessageById, queryThreadReplies } from '@velmora/sync/conversation/message-reads';
import { CONVERSATION_MESSAGE_TABLES } from '@velmora/sync/local-chat-store/chat-tables';
import { followTables } from '@velmora/sync/local-chat-store/follow-tables';
import type { LocalChatReader } from '@velmora/sync/local-chat-store/local-chat-reader';
import { createStore, type StoreApi } from 'zustand/vanilla';
import { shallow } from 'zustand/vanilla/shallow';
import type { ChatParts } from '../../chat/chat-parts';
import { personMessage } from '../../chat/person-message';
import type { ConversationChatStore } from '../chat/conversation-chat-store';
import { sendShownMessage } from '../chat/send-shown-message';
import type { VisitStore } from '../visit/visit-store';
import { waitForThreadParent } from './wait-for-thread-parent';

export interface ThreadState extends VisitStore {
  open: boolean;
  /** The first message of the thread. */
  parent: Message | null;
  /** From old to new. The person's own replies are shown at once. */
  replies: readonly Message[];
  loading: boolean;
  /** Whether a reply is being sent in the open thread. */
  sending: boolean;

  /** Opens the thread of the message. If it is already open, closes it. */
  openThread(message: Message): void;
  /** Opens the thread of the message. If it is already open, it stays open. */
  showThread(message: Message): void;
  /** Opens the thread when its conversation is open and its first message has synced. Never rejects. */
  openThreadById(conversationId: string, messageId: string): Promise<void>;
  closeThread(): void;
  /** Resolves when the site has responded. The row may sync later. */
  sendReply(send: Pick<ChatSend, 'content' | 'assets' | 'clientId'>): Promise<SendOutcome>;
}

export type ThreadStore = StoreApi<ThreadState>;

/** Replies are synced together with their conversation, so a thread subscribes to nothing itself. */
export function createThreadStore(
  parts: ChatParts,
  chat: ConversationChatStore,
  timers: Pick<Timers, 'after'> = systemTimers,
): ThreadStore {
  const { http, currentUser } = parts;
  let reader: LocalChatReader | null = null;
  let syncedReplies: readonly Message[] = [];
  let stopFollowingChat = () => {};
  let reading: OneReadAtATime | null = null;
  let endWait = () => {};
  const sendsInFlight = new Set<{ parentId: string }>();

  return createStore<ThreadState>()((set, get) => {
    const isSendingTo = (parent: Message | null) =>
      [...sendsInFlight].some(({ parentId }) => parentId === parent?.id);

    function repliesWith(sent: readonly Message[]): readonly Message[] {
      const { parent, replies } = get();
      const next = parent ? repliesOnScreen(syncedReplies, sent, parent) : [];
      return shallow(next, replies) ? replies : next;
    }

    function keepReading(opened: LocalChatReader, id: string): OneReadAtATime {
      return followTables(opened, {
        tables: CONVERSATION_MESSAGE_TABLES,
        errorText: '[thread] the thread was not read:',
        async read(isStopped) {
          const queries = opened.queryBuilder();
          const sentBefore = chat.getState().overlay;
          const [found, replies] = await Promise.all([
            queryMessageById(queries, id, currentUser.id),
            queryThreadReplies(queries, id, currentUser.id),
          ]);
          if (isStopped()) return;
          syncedReplies = mergeConversationRows(syncedReplies, replies) ?? syncedReplies;
          // The overlay contains the sent messages whose rows have not synced yet. If a reply leaves it during this
          // read, its row may be missing in the result.
          const sent = chat.getState().overlay;
          const released = sentBefore.filter((message) => sent.every((kept) => kept.id !== message.id));
          const shown = get();
          set({
            // If the first message was deleted, it is still shown above its replies.
            parent: found && !holdsSameData(found, shown.parent) ? found : shown.parent,
            replies: repliesWith([...released, ...sent]),
            loading: false,
          });
        },
      });
    }

    return {
      open: false,
      parent: null,
      replies: [],
      loading: false,
      sending: false,

      start(opened) {
        reader = opened;
        stopFollowingChat();
        stopFollowingChat = chat.subscribe((now, before) => {
          const { activeConversation: opened, overlay } = now;
          if (opened && opened.id !== before.activeConversation?.id && get().open) get().closeThread();
          if (overlay === before.overlay) return;
          // When a sent reply leaves the overlay, its row is only shown after the next read.
          if (overlay.length < before.overlay.length) reading?.ask();
          else set({ replies: repliesWith(overlay) });
        });
      },
      dispose() {
        endWait();
        reader = null;
        reading?.stop();
        stopFollowingChat();
      },

      openThread(message) {
        if (get().parent?.id === message.id) get().closeThread();
        else get().showThread(message);
      },
      showThread(message) {
        if (get().parent?.id === message.id) return;
        reading?.stop();
        syncedReplies = [];
        set({ open: true, parent: message, loading: reader !== null, sending: isSendingTo(message) });
        set({ replies: repliesWith(chat.getState().overlay) });
        reading = reader && keepReading(reader, message.id);
      },
      async openThreadById(conversationId, messageId) {
        endWait();
        if (!reader) return;
        const press = atPress();
        const wait = waitForThreadParent({
          reader,
          chat,
          personId: currentUser.id,
          conversationId,
          messageId,
          timers,
        });
        endWait = wait.end;
        const parent = await wait.parent;
        const conversation = chat.getState().activeConversation;
        const open = () => {
          // The person may have opened another conversation before they press the toast.
          void chat.getState().selectConversation(conversation);
          if (parent) get().showThread(parent);
        };
        if (parent) press.ifStillWaiting(open, { title: '回覆串讀好了' });
      },
      closeThread() {
        reading?.stop();
        set({ open: false, parent: null, replies: [], sending: false });
      },

      async sendReply({ content, assets = [], clientId: earlierId }) {
        const { parent } = get();
        if (!parent) return { ok: false };
        const send = { parentId: parent.id };
        sendsInFlight.add(send);
        set({ sending: true });
        const sent = personMessage(parts, chat.getState(), {
          conversationId: parent.conversation_id,
          parentId: parent.id,
          content,
          assets,
          clientId: earlierId,
        });
        const fields = { content, clientId: sent.clientId };
        try {
          return await sendShownMessage({
            http,
            chat: chat.getState(),
            sent,
            isAgain: earlierId !== undefined,
            assets,
            post: (assetIds, look) => sendThreadReply(http, parent.id, { ...fields, assetIds }, look),
            errorText: 'Error sending thread reply:',
          });
        } finally {
          sendsInFlight.delete(send);
          set({ sending: isSendingTo(get().parent) });
        }
      },
    };
  });
}
