/*
 * Decides what is drawn with each message of the AI chat: an approval, a toolbar, memory changes
 * and a scheduled reply. `aiMessageExtrasOf` first derives the shared values from the chat state
 * and the whole message list, then returns a function that combines them with one message and its
 * index. That function keeps using the state and messages it was created with, so a change in
 * either needs a new one.
 */
import type { ToolApproval } from '@velmora/core/ai-agent/approval/tool-approval';
import { isTaskConversation } from '@velmora/core/ai-agent/conversation/ai-conversation';
import {
  canAskAgainAt,
  canContinueAt,
  canEditAt,
  canReadAloudAt,
  drawnToolApproval,
  type ExtrasContext,
  lastTurnOf,
  mayDecideInChatMode,
  showsAiToolbar,
  toolbarModelOf,
} from '@velmora/core/ai-agent/conversation/message-extras-rules';
import { messageModelDirectory, type MessageRun, messageRunOf } from '@velmora/core/ai-agent/model-words';
import { AI_TOOLBAR_WORDS } from '@velmora/core/ai-agent/reply/ai-toolbar-words';
import { type MemoryChange, memoryChangesOf } from '@velmora/core/ai-agent/reply/memory-changes';
import type { ChatModel, ChatOption, OfferedAgent } from '@velmora/core/conversation/chat-config';
import type { Message } from '@velmora/core/conversation/message';
import { type ScheduledReply, scheduledReplyOf } from '@velmora/core/conversation/scheduled-reply';
import { readOnlyReasonOf } from '@velmora/core/platform/offline-words';
import type { AiChatState } from '../store/ai-chat-state';

/** What is shown with one message of the AI chat, such as its buttons. */
export interface MessageExtras {
  /**
   * Null if the message has no approval to draw. The flag applies to that approval alone, so the
   * two are kept together.
   */
  approval: { approval: ToolApproval; canDecideInChatMode: boolean } | null;
  toolbar: ToolbarExtras | null;
  memoryChanges: MemoryChange[];
  scheduledReply: ScheduledReply | null;
}

export interface ToolbarExtras {
  canAskAgain: boolean;
  canEdit: boolean;
  canReadAloud: boolean;
  run: MessageRun | null;
  /** Hides 重新產生 and 編輯. Always false for a message that has neither, so that sending does not draw it again. */
  busy: boolean;
  /**
   * The reason why asking again is not possible at the moment, or null. The button can thus stay
   * visible while it is blocked, unlike with `canAskAgain` false.
   */
  askAgainBlockedBy: string | null;
  /** Null if the conversation cannot be continued from this reply. */
  continuation: { isContinuing: boolean; blockedBy: string | null } | null;
}

/**
 * `index` is the position in the `messages` that were given to `aiMessageExtrasOf`, because the
 * rules compare it with the last turn.
 */
export type MessageExtrasOf = (message: Message, index: number) => MessageExtras;

/**
 * Names just the fields that are read here, so a caller can select these and is not affected by
 * other changes in the chat state.
 */
export type ExtrasChatState = Pick<
  AiChatState,
  | 'activeConversation'
  | 'isDraft'
  | 'selectedAgent'
  | 'sending'
  | 'aiProcessing'
  | 'online'
  | 'continuingFromId'
>;

/** Computes what is the same for all messages once. The returned function adds what differs for each message. */
export function aiMessageExtrasOf(
  state: ExtrasChatState,
  messages: readonly Message[],
  agents: readonly OfferedAgent[],
  models: readonly ChatModel[],
  allThinkingLevels: readonly ChatOption[],
): MessageExtrasOf {
  const { activeConversation, isDraft, selectedAgent, continuingFromId } = state;
  // A draft has no conversation yet, so `isDraft` alone makes it count as an AI conversation.
  const context: ExtrasContext = {
    isAIConversation: isDraft || activeConversation?.type === 'ai',
    isTaskConversation: isTaskConversation(activeConversation),
    hasOpenConversation: activeConversation !== null,
  };
  const lastTurn = lastTurnOf(messages);
  const sender = { isDraftAIConversation: isDraft, selectedAgent, activeConversation };
  const directory = messageModelDirectory(sender, agents, models, allThinkingLevels);
  const readOnlyReason = readOnlyReasonOf(state.online);

  function continuationOf({ id }: Message): ToolbarExtras['continuation'] {
    const isContinuing = continuingFromId === id;
    // One continuation runs at a time. If it starts from m1, then m1 has `isContinuing` true and
    // is not blocked by it, while m2 is blocked with the words for a running continuation. The
    // read-only reason comes first and blocks both.
    const isAnother = continuingFromId !== null && !isContinuing;
    return { isContinuing, blockedBy: readOnlyReason ?? (isAnother ? AI_TOOLBAR_WORDS.continuing : null) };
  }

  // Takes the approval that was already worked out for the message, because it helps decide
  // whether the conversation can be continued from there.
  function toolbarOf(message: Message, index: number, approval: ToolApproval | null): ToolbarExtras {
    const canAskAgain = canAskAgainAt(lastTurn, index, context);
    const canEdit = canEditAt(lastTurn, index, context);
    return {
      canAskAgain,
      canEdit,
      canReadAloud: canReadAloudAt(message, context),
      run: toolbarModelOf(message, messageRunOf(message, directory)),
      busy: (canAskAgain || canEdit) && (state.sending || state.aiProcessing),
      askAgainBlockedBy: readOnlyReason,
      continuation: canContinueAt(message, context, approval) ? continuationOf(message) : null,
    };
  }

  return (message, index) => {
    // Worked out once and used twice: it is drawn itself, and it also affects the toolbar.
    const approval = drawnToolApproval(message);
    return {
      approval: approval && { approval, canDecideInChatMode: mayDecideInChatMode(messages, index, context) },
      toolbar: showsAiToolbar(message, context) ? toolbarOf(message, index, approval) : null,
      memoryChanges: memoryChangesOf(message),
      scheduledReply: scheduledReplyOf(message),
    };
  };
}
