import { mergeConversationRows } from '@velmora/core/conversation/list/merge-conversation-rows';
import type { Message } from '@velmora/core/conversation/message';
import { assetIdsOf } from '@velmora/core/conversation/message-attachments';
import { sendThreadReply } from '@velmora/core/conversation/requests/message-requests';
import type { ChatSend, SendOutcome } from '@velmora/core/conversation/send-box/chat-send';
import { holdsSameData } from '@velmora/core/holds-same-data';
import { systemTimers, type Timers } from '@velmora/core/time/timers';
import { queryMessageById, queryThreadReplies } from '@velmora/sync/conversation/message-reads';
import { CONVERSATION_MESSAGE_TABLES } from '@velmora/sync/local-chat-store/chat-tables';
import { followTables } from '@velmora/sync/local-chat-store/follow-tables';
import type { LocalChatReader } from '@velmora/sync/local-chat-store/local-chat-reader';
import { createStore, type StoreApi } from 'zustand/vanilla';
import type { ChatEnvironment } from '../../chat/chat-environment';
import { createSendsInOrder } from '../../chat/sends-in-order';
import { outcomeOfFailedPost, unsentReasonOf } from '../../chat/unkept-send';
import type { ConversationChatStore } from '../chat/conversation-chat-store';
import type { VisitStore } from '../visit/visit-store';
import { waitForThreadParent } from './wait-for-thread-parent';

export interface ThreadState extends VisitStore {
  open: boolean;
  /** The thread's first message. */
  parent: Message | null;
  /** Oldest first. */
  replies: readonly Message[];
  loading: boolean;
  sending: boolean;

  /** Opens the message's thread, or closes it if it is the open one. */
  openThread(message: Message): void;
  /** Opens the message's thread, and leaves it open if it is the open one. */
  showThread(message: Message): void;
  /** Shows the thread once its conversation is open and its first message has synced. Always resolves. */
  openThreadById(conversationId: string, messageId: string): Promise<void>;
  closeThread(): void;
  /** The reply shows when its row has synced. */
  sendReply(send: Pick<ChatSend, 'content' | 'assets'>): Promise<SendOutcome>;
}

export type ThreadStore = StoreApi<ThreadState>;

/** A thread needs no sync stream of its own: the open conversation's stream brings the replies too. */
export function createThreadStore(
  { http, currentUser, newMessageId }: ChatEnvironment,
  chat: ConversationChatStore,
  timers: Pick<Timers, 'after'> = systemTimers,
): ThreadStore {
  let reader: LocalChatReader | null = null;
  let stopFollowingChat = () => {};
  let stopReading = () => {};
  let endWait = () => {};
  const inOrder = createSendsInOrder(timers);

  return createStore<ThreadState>()((set, get) => {
    function keepReading(opened: LocalChatReader, id: string): () => void {
      return followTables(opened, {
        tables: CONVERSATION_MESSAGE_TABLES,
        complaint: '[thread] the thread was not read:',
        async read(isStopped) {
          const queries = opened.queryBuilder();
          const [found, replies] = await Promise.all([
            queryMessageById(queries, id, currentUser.id),
            queryThreadReplies(queries, id, currentUser.id),
          ]);
          if (isStopped()) return;
          const shown = get();
          set({
            // A first message that was deleted stays above its replies.
            parent: found && !holdsSameData(found, shown.parent) ? found : shown.parent,
            replies: mergeConversationRows(shown.replies, replies) ?? shown.replies,
            loading: false,
          });
        },
      }).stop;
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
        stopFollowingChat = chat.subscribe(({ activeConversation: now }, { activeConversation: before }) => {
          if (now && now.id !== before?.id && get().open) get().closeThread();
        });
      },
      dispose() {
        endWait();
        reader = null;
        stopReading();
        stopFollowingChat();
      },

      openThread(message) {
        if (get().parent?.id === message.id) get().closeThread();
        else get().showThread(message);
      },
      showThread(message) {
        if (get().parent?.id === message.id) return;
        stopReading();
        set({ open: true, parent: message, replies: [], loading: reader !== null });
        if (reader) stopReading = keepReading(reader, message.id);
      },
      async openThreadById(conversationId, messageId) {
        endWait();
        if (!reader) return;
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
        if (parent) get().showThread(parent);
      },
      closeThread() {
        stopReading();
        set({ open: false, parent: null, replies: [] });
      },

      async sendReply({ content, assets = [] }) {
        const { parent } = get();
        if (!parent) return { ok: false };
        set({ sending: true });
        const clientId = newMessageId();
        // The visit may end before the response comes.
        const opened = reader;
        try {
          const fields = { content, clientId, assetIds: assetIdsOf(assets) };
          await inOrder(() => sendThreadReply(http, parent.id, fields), parent.id);
          return { ok: true };
        } catch (error) {
          console.error('Error sending thread reply:', error);
          return await outcomeOfFailedPost(opened, 'chat_messages', clientId, unsentReasonOf(error));
        } finally {
          set({ sending: false });
        }
      },
    };
  });
}
