import { lastPromptIndex, lastReplyIndex } from '../../conversation/last-turn';
import type { Message } from '../../conversation/message';
import { isOptimisticMessage } from '../../conversation/optimistic-message';
import { hasScheduledReplyMark } from '../../conversation/scheduled-reply';
import { isFromAI, isSystemSender } from '../../conversation/sender-types';
import { storedToolApproval, type ToolApproval } from '../approval/tool-approval';
import type { MessageRun } from '../model-words';

// What a message of the AI chat shows besides its text: the buttons of its toolbar and its approval card.

export interface ExtrasContext {
  /** Also true for a draft that has not been sent yet. */
  isAIConversation: boolean;
  isTaskConversation: boolean;
  hasOpenConversation: boolean;
}

/** The person's last prompt and the AI's reply to it, as indexes in the list. */
export interface LastTurn {
  promptIndex: number;
  /** Null when no saved reply follows the prompt, as after a reply that failed. */
  replyIndex: number | null;
}

/** Null if there is no turn that could be repeated. */
export function lastTurnOf(messages: readonly Message[]): LastTurn | null {
  const promptIndex = lastPromptIndex(messages);
  const prompt = messages[promptIndex];
  if (!prompt || isOptimisticMessage(prompt)) return null;

  const answers = messages.slice(promptIndex + 1);
  // Repeating a turn deletes every message after the prompt, and would delete the Scheduled Reply too.
  if (answers.some(hasScheduledReplyMark)) return null;
  const reply = lastReplyIndex(answers.filter((message) => !isOptimisticMessage(message)));
  return { promptIndex, replyIndex: reply < 0 ? null : promptIndex + 1 + reply };
}

/** Whether an edit of this prompt replaces its turn. After anything newer, its text is sent as a new message. */
export function isOfLastTurn(messages: readonly Message[], promptId: string): boolean {
  return messages[lastTurnOf(messages)?.promptIndex ?? -1]?.id === promptId;
}

/** 重新產生 is shown under the last reply, or under the prompt if there is no reply. */
export function canAskAgainAt(lastTurn: LastTurn | null, index: number, context: ExtrasContext): boolean {
  return lastTurn !== null && isOpenChat(context) && index === (lastTurn.replyIndex ?? lastTurn.promptIndex);
}

export function canEditAt(lastTurn: LastTurn | null, index: number, context: ExtrasContext): boolean {
  return isOpenChat(context) && index === lastTurn?.promptIndex;
}

/** An optimistic message has no toolbar: it may still be streaming, and the site has no row that a button could use. */
export function showsAiToolbar(message: Message, context: Pick<ExtrasContext, 'isAIConversation'>): boolean {
  return context.isAIConversation && !isSystemSender(message) && !isOptimisticMessage(message);
}

export function canReadAloudAt(message: Message, context: Pick<ExtrasContext, 'isAIConversation'>): boolean {
  return context.isAIConversation && isSavedReply(message) && message.content.trim() !== '';
}

/** A reply that paused for a question has not finished its turn, so no new conversation can continue from it. */
export function canContinueAt(
  message: Message,
  context: ExtrasContext,
  approval: ToolApproval | null,
): boolean {
  return isOpenChat(context) && isSavedReply(message) && approval === null;
}

/** The model and settings that the toolbar names. Only replies have them. */
export function toolbarModelOf(message: Message, run: MessageRun | null): MessageRun | null {
  return isFromAI(message) ? run : null;
}

export function drawnToolApproval(message: Message): ToolApproval | null {
  const approval = isFromAI(message) ? (message.toolApproval ?? storedToolApproval(message)) : null;
  return approval?.requests.length ? approval : null;
}

/** In Chat Mode a question can be answered until a newer prompt or reply is saved. Scheduled Replies do not count. */
export function mayDecideInChatMode(
  messages: readonly Message[],
  index: number,
  context: ExtrasContext,
): boolean {
  const endsTheQuestion = (message: Message) =>
    !isOptimisticMessage(message) && !isSystemSender(message) && !hasScheduledReplyMark(message);
  return isOpenChat(context) && index >= messages.findLastIndex(endsTheQuestion);
}

export function newestSyncedAiIdOf(messages: readonly Message[]): string | null {
  return messages.findLast(isSavedReply)?.id ?? null;
}

const isOpenChat = (context: ExtrasContext) =>
  context.isAIConversation && context.hasOpenConversation && !context.isTaskConversation;

const isSavedReply = (message: Message) => isFromAI(message) && !isOptimisticMessage(message);
