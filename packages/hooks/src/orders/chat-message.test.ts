import type { ChatSend } from '@velmora/core/conversation/send-box/chat-send';
import { createHandConnectivity } from '@velmora/test-kit/hand-connectivity';
import { findBrokenOrder } from '@velmora/test-kit/site/every-order';
import { expect, test } from 'vitest';
// This feature declares the types of its tables.
import type {} from '../../../../practice-site/src/features/conversation/feature';
import { createConversationChatStore } from '../conversation/chat/conversation-chat-store';

// A message whose response is lost is offered as unsent, and the person sends it again.
test('each message is in the chat once, or offered as unsent', async () => {
  const found = await findBrokenOrder({
    upTo: 4,
    random: 150,
    fates: ['reach', 'answer', 'lose', 'cut', 'refuse'],
    async open({ site, http, timers, pass }) {
      const conversationId = crypto.randomUUID();
      site.tables.chat_conversations.put({ id: conversationId, type: 'internal', title: '木作' });
      site.tables.chat_conversation_participants.put({
        id: conversationId,
        conversation_id: conversationId,
        participant_type: 'App\\User\\User',
        participant_id: 'lin',
      });
      const onSite = () => site.tables.chat_messages.where({ conversation_id: conversationId });
      /** The rows that have synced to this device. */
      let rows: ReturnType<typeof onSite> = [];
      const watchers = new Set<() => void>();
      const database = {
        getAll: async (sql: string, asked: string[]) =>
          rows.filter(({ id, sender_id }) => asked.includes(sql.includes('sender_id') ? sender_id! : id)),
        getOptional: async () => null,
        onChange({ onChange }: { onChange(): void }) {
          watchers.add(onChange);
          return () => watchers.delete(onChange);
        },
      };
      const chat = createConversationChatStore({
        http,
        connectivity: createHandConnectivity(),
        currentUser: { id: 'lin', name: '林怡君', avatarUrl: null },
        newMessageId: () => crypto.randomUUID(),
        filePreviews: { revoke() {} },
        visibility: { isVisible: () => true },
        showMessageAlert() {},
      });
      chat.getState().start({ powerSync: () => database } as never);
      chat.getState().setActiveConversation({ id: conversationId } as never);

      const typed: string[] = [];
      let unsent: ChatSend[] = [];
      const send = async (message: ChatSend) => {
        const outcome = await chat.getState().sendMessage(message);
        if (outcome.ok) return;
        const kept = { ...message, clientId: outcome.clientId ?? message.clientId };
        unsent.push(kept);
        outcome.onSavedAfterAll?.(() => (unsent = unsent.filter((each) => each !== kept)));
      };
      const sync = () => {
        rows = onSite();
        watchers.forEach((tell) => tell());
      };
      return {
        steps: {
          say() {
            if (chat.getState().sending) return false;
            typed.push(`第 ${typed.length} 句`);
            void send({ content: typed.at(-1)! });
          },
          again() {
            if (chat.getState().sending || unsent.length === 0) return false;
            void send(unsent.shift()!);
          },
          sync,
          wait: () => pass(30_000),
        },
        async fault() {
          sync();
          await timers.pass(100);
          const { overlay } = chat.getState();
          chat.getState().dispose();
          const offered = unsent.map(({ content }) => content);
          const sent = onSite().map(({ content }) => content);
          const isOnce = sent.length + offered.length === typed.length;
          const isRight =
            isOnce && typed.every((words) => [...sent, ...offered].includes(words)) && overlay.length === 0;
          return isRight ? null : { typed, sent, offered, overlay: overlay.map(({ content }) => content) };
        },
      };
    },
  });
  expect(found).toMatchObject({ order: null, fault: null });
});
