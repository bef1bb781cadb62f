import { lastTurnOf } from '@velmora/core/ai-agent/conversation/message-extras-rules';
import { continueAiConversation } from '@velmora/core/ai-agent/requests/ai-conversation-requests';
import { pickValueOf } from '@velmora/core/ai-agent/send-box/menu-pick';
import type { Conversation } from '@velmora/core/conversation/conversation';
import { deletedByRepeatingTurn } from '@velmora/core/conversation/last-turn';
import type { Message } from '@velmora/core/conversation/message';
import { attachedAssetsOf } from '@velmora/core/conversation/message-attachments';
import { outcomeOf } from '@velmora/core/http/request-outcome';
import { readContinuedConversations } from '@velmora/sync/ai-agent/ai-conversation-reads';
import type { AiChatStores } from '../ai-chat-context';
import type { AiChatStore } from '../store/ai-chat-state';

// The actions of the buttons below a message.

export const CONTINUE_FAILED_WORDS = '無法接續對話，請再試一次。';

export type ContinueOutcome =
  | { kind: 'continued'; conversation: Conversation }
  | { kind: 'refused'; words: string }
  | { kind: 'not-sent' };

/** 重新產生. Sends the id of the prompt, because a reply that failed has no row. */
export async function askLastTurnAgain(chat: AiChatStore, messages: readonly Message[]): Promise<void> {
  const lastTurn = lastTurnOf(messages);
  const prompt = lastTurn && messages[lastTurn.promptIndex];
  if (!prompt) return;

  const { askTurnAgain, selectedModel, selectedThinkingLevel } = chat.getState();
  await askTurnAgain({
    conversationId: prompt.conversation_id,
    messageId: prompt.id,
    dropLocalIds: deletedByRepeatingTurn(messages, prompt.id),
    model: pickValueOf(selectedModel),
    thinkingLevel: pickValueOf(selectedThinkingLevel),
  });
}

/** 編輯. Puts the text and the attachments of the prompt into the send box. When it is sent, it replaces the turn. */
export function editPrompt(chat: AiChatStore, prompt: Message): void {
  const { startEditDraft } = chat.getState();
  startEditDraft(prompt.conversation_id, prompt.id, prompt.content, attachedAssetsOf(prompt));
}

/** 接續對話. Returns the new conversation, which the caller opens unless the person has opened something else. */
export async function continueConversationFrom(
  { parts: { http }, chat }: Pick<AiChatStores, 'parts' | 'chat'>,
  reply: Message,
): Promise<ContinueOutcome> {
  const { online, continuingFromId, setContinuingFromId, localChatStore } = chat.getState();
  if (!online || continuingFromId !== null) return { kind: 'not-sent' };

  setContinuingFromId(reply.id);
  const reader = localChatStore();
  const outcome = await outcomeOf('continuing an AI conversation', () =>
    continueAiConversation(http, reply, async () =>
      reader ? readContinuedConversations(reader.queryBuilder(), reply.conversation_id) : [],
    ),
  );
  setContinuingFromId(null);
  return outcome.ok
    ? { kind: 'continued', conversation: outcome.value }
    : { kind: 'refused', words: outcome.refusal ?? CONTINUE_FAILED_WORDS };
}
