import {
  type ChatSend,
  SEND_UNSURE_NOTICE,
  type SendOutcome,
} from '@velmora/core/conversation/send-box/chat-send';
import {
  DRAFT_CONVERSATION_ID,
  isTaskConversation,
} from '@velmora/core/ai-agent/conversation/ai-conversation';
import { isOfLastTurn } from '@velmora/core/ai-agent/conversation/message-extras-rules';
import { pickValueOf } from '@velmora/core/ai-agent/send-box/menu-pick';
import type { SendMode } from '@velmora/core/ai-agent/send-box/task-mode';
import { deletedByRepeatingTurn } from '@velmora/core/conversation/last-turn';
import type { Message } from '@velmora/core/conversation/message';
import { outcomeOfFailedPost } from '../../../chat/failed-post';
import type { AiChatStore } from '../store/ai-chat-state';
import type { RunResult } from '../streams/stream-run';
import type { StreamedSend } from './send-slice';
import { openStartedConversation } from './open-started-conversation';
import type { SaveOutcome } from './send-person-message';

export interface AiSend extends ChatSend {
  /** The messages on screen. */
  messages: readonly Message[];
  sendMode?: SendMode;
  coding?: boolean;
  /**
   * Runs before a message of an open Task Conversation is saved. If it returns a text, the message is not saved, and
   * the text says why.
   */
  beforeTaskMessage?(): Promise<string | null>;
}

/**
 * Sends the content of the send box as a chat message or a task, depending on what is open. If a reply streams,
 * resolves at its end.
 */
export async function sendFromSendBox(
  chat: AiChatStore,
  {
    content,
    assets,
    clientId,
    replacesMessageId,
    messages,
    sendMode = 'chat',
    coding = false,
    beforeTaskMessage,
  }: AiSend,
  { onSaved }: Pick<StreamedSend, 'onSaved'> = {},
  /** The state at the press. */
  state = chat.getState(),
): Promise<SendOutcome> {
  const open = state.activeConversation;
  const picks = {
    model: pickValueOf(state.selectedModel),
    thinkingLevel: pickValueOf(state.selectedThinkingLevel),
  };
  const written = { content, assets, clientId };
  const streamed = { ...written, ...picks, autoMode: sendMode === 'auto', onSaved };
  const failedPost = async (
    messageId: string,
    unsure: boolean,
    refusal: string | null,
  ): Promise<SendOutcome> => {
    const reason = refusal ?? (unsure ? SEND_UNSURE_NOTICE : null);
    const found = await outcomeOfFailedPost(state.localChatStore(), 'ai_messages', messageId, reason);
    const outcome = found.ok || !unsure ? found : { ...found, clientId: messageId };
    if (open || !state.isDraft) return outcome;
    const openStarted = () => openStartedConversation(chat, messageId, state);
    if (outcome.ok) {
      await openStarted();
      return outcome;
    }
    const onSavedAfterAll = (listener: () => void) =>
      outcome.onSavedAfterAll?.(() => {
        listener();
        void openStarted();
      }) ?? (() => {});
    return { ...outcome, onSavedAfterAll };
  };
  const outcomeOfSave = async (outcome: SaveOutcome<unknown>): Promise<SendOutcome> => {
    if (outcome.ok) return { ok: true };
    if ('notPosted' in outcome) return { ok: false, reason: outcome.notPosted };
    const { messageId, unsure = false, refusal } = outcome;
    return failedPost(messageId, unsure, unsure ? null : refusal);
  };
  const outcomeOfStream = async ({
    isSaved,
    failure,
    refusal,
    promptId,
    conversation,
  }: RunResult): Promise<SendOutcome> => {
    if (isSaved && (open || conversation)) return { ok: true };
    if (failure === 'not posted' || !promptId) return { ok: false, reason: refusal };
    const outcome = await failedPost(promptId, failure === 'unsure', refusal);
    if (!isSaved || outcome.ok) return outcome;
    // The stream ended before it had named the conversation, which opens once the message has synced.
    outcome.onSavedAfterAll?.(() => {});
    return { ok: true };
  };

  let draftId = DRAFT_CONVERSATION_ID;
  if (clientId) {
    // The first request with this message got no response, but it may have arrived meanwhile.
    const earlier = await state.whileSending(open?.id ?? draftId, async (idNow) => {
      const outcome = await failedPost(clientId, true, null);
      if (!open) draftId = idNow();
      return outcome;
    });
    if (earlier.ok) return earlier;
  }

  if (open && isTaskConversation(open)) {
    return outcomeOfSave(
      await state.sendTaskMessage({ conversationId: open.id, ...written }, beforeTaskMessage),
    );
  }

  // An edit deletes everything after its prompt. If something has been added since it began, the text is sent as a new
  // message.
  if (open && replacesMessageId && isOfLastTurn(messages, replacesMessageId)) {
    const result = await state.askTurnAgain({
      conversationId: open.id,
      messageId: replacesMessageId,
      dropLocalIds: deletedByRepeatingTurn(messages, replacesMessageId, true),
      newWords: content,
      assets,
      clientId,
      ...picks,
      onSaved,
    });
    return result ? outcomeOfStream(result) : { ok: false };
  }

  if (!open && state.isDraft) {
    const first = { agentId: state.selectedAgent, draft: { id: draftId, state } };
    let outcome: SendOutcome;
    if (sendMode === 'task' || coding) {
      outcome = await outcomeOfSave(
        await state.startTaskConversation({ ...written, ...picks, ...first, isCoding: coding }),
      );
    } else {
      outcome = await outcomeOfStream(await state.startConversation({ ...streamed, ...first }));
    }
    if (!outcome.ok) state.draftRefused(state);
    return outcome;
  }

  if (!open) return { ok: false };

  if (sendMode === 'task') {
    return outcomeOfSave(await state.switchToTask({ conversationId: open.id, ...written, ...picks }));
  }
  return outcomeOfStream(await state.sendMessage({ ...streamed, conversationId: open.id }));
}
