import type { ChatSend, SendOutcome } from '@velmora/core/conversation/send-box/chat-send';
import { isTaskConversation } from '@velmora/core/ai-agent/conversation/ai-conversation';
import type { RequestOutcome } from '@velmora/core/http/request-outcome';
import { wordOf } from '@velmora/core/ai-agent/send-box/menu-pick';
import type { SendMode } from '@velmora/core/ai-agent/send-box/task-mode';
import { droppedByAskingAgain } from '@velmora/core/conversation/last-turn';
import type { Message } from '@velmora/core/conversation/message';
import type { AiChatStore } from '../store/ai-chat-state';

export interface AiSend extends ChatSend {
  /** The messages on screen. */
  messages: readonly Message[];
  sendMode?: SendMode;
  coding?: boolean;
  /** Runs before a message of an open Task Conversation is saved. */
  beforeTaskMessage?(): Promise<void>;
}

/** Sends what the send box holds in the way that fits what is on screen. A stream is awaited to its end. */
export async function sendFromSendBox(
  chat: AiChatStore,
  {
    content,
    assets,
    replacesMessageId,
    messages,
    sendMode = 'chat',
    coding = false,
    beforeTaskMessage,
  }: AiSend,
  { onRefusal }: { onRefusal?(sentence: string): void } = {},
): Promise<SendOutcome> {
  const state = chat.getState();
  const open = state.activeConversation;
  const picks = { model: wordOf(state.selectedModel), thinkingLevel: wordOf(state.selectedThinkingLevel) };
  const streamed = { content, assets, ...picks, autoMode: sendMode === 'auto', onRefusal };
  const handOnRefusal = (outcome: RequestOutcome<unknown>) => {
    if (!outcome.ok && outcome.refusal) onRefusal?.(outcome.refusal);
    return outcome.ok;
  };

  if (open && isTaskConversation(open)) {
    const outcome = await state.sendTaskMessage(
      { conversationId: open.id, content, assets },
      beforeTaskMessage,
    );
    return { ok: handOnRefusal(outcome) };
  }

  if (open && replacesMessageId) {
    const result = await state.askTurnAgain({
      conversationId: open.id,
      messageId: replacesMessageId,
      dropLocalIds: droppedByAskingAgain(messages, replacesMessageId, true),
      newWords: content,
      assets,
      ...picks,
    });
    return { ok: result?.kept ?? false };
  }

  if (state.isDraft) {
    const agentId = state.selectedAgent;
    const ok =
      sendMode === 'task' || coding
        ? handOnRefusal(
            await state.startTaskConversation({ content, assets, agentId, ...picks, isCoding: coding }),
          )
        : (await state.startConversation({ ...streamed, agentId })).kept;
    return { ok };
  }

  if (!open) return { ok: false };

  const ok =
    sendMode === 'task'
      ? handOnRefusal(await state.switchToTask({ conversationId: open.id, content, assets, ...picks }))
      : (await state.sendMessage({ ...streamed, conversationId: open.id })).kept;
  return { ok };
}
