/*
 * Starts a new Task Conversation from the first message written in a draft. `sendPersonMessage`
 * runs the request and then the callback that moves the visible message into the created
 * conversation. The picks come from the state at the press, and the Environment that was used
 * moves from the draft to the conversation once the request has succeeded.
 */
import { DRAFT_CONVERSATION_ID } from '@velmora/core/ai-agent/conversation/ai-conversation';
import { createTaskConversation } from '@velmora/core/ai-agent/requests/task-requests';
import type { Conversation } from '@velmora/core/conversation/conversation';
import type { AiChatParts } from '../ai-chat-parts';
import type { AiSliceCreator } from '../store/ai-chat-state';
import { createdConversationOpening } from '../store/conversation-slice';
import {
  type DraftAtPress,
  moveDraftEnvironment,
  agentIdToSend,
  type SendBoxPicks,
  type TaskPlaces,
  taskPlacesOf,
  type WrittenMessage,
} from './send-fields';
import { type SaveOutcome, sendPersonMessage } from './send-person-message';

export interface AiTaskStartSlice {
  startTaskConversation(
    start: WrittenMessage &
      SendBoxPicks & { agentId?: string | null; isCoding?: boolean; draft?: DraftAtPress },
  ): Promise<SaveOutcome<Conversation>>;
}

export function createAiTaskStartSlice(parts: AiChatParts): AiSliceCreator<AiTaskStartSlice> {
  return (set, get, chat) => ({
    async startTaskConversation({
      agentId,
      model,
      thinkingLevel,
      isCoding,
      draft = { id: DRAFT_CONVERSATION_ID, state: get() },
      ...written
    }) {
      // Everything taken from the draft uses this state, because the store may change while the
      // request is running.
      const stateAtSend = draft.state;
      // A coding task only uses the picked Environment, and no browser.
      let places: TaskPlaces = {
        environment: stateAtSend.pickedEnvironments[DRAFT_CONVERSATION_ID] ?? null,
        computerId: null,
      };

      const outcome = await sendPersonMessage(
        parts,
        chat,
        { ...written, conversationId: draft.id },
        async (message) => {
          // The outer variable is overwritten, so that the Environment moved to the conversation
          // below is the one that was sent, not merely the one picked.
          if (!isCoding) places = await taskPlacesOf(parts, places.environment);
          return createTaskConversation(parts.http, {
            ...message,
            agentId: agentIdToSend(parts, agentId),
            model: model || null,
            thinkingLevel: thinkingLevel || null,
            environmentId: places.environment?.id,
            isCoding,
            browserComputerId: places.computerId,
          });
        },
        ({ conversation, userMessage }, overlayId) => {
          // One `set` gives the overlay message its new conversation id and opens the
          // conversation, so subscribers never see one change without the other. Other overlay
          // messages stay as they are.
          set((state) => ({
            overlay: state.overlay.map((message) =>
              message.id === overlayId ? { ...message, conversation_id: conversation.id } : message,
            ),
            ...createdConversationOpening(conversation, state, stateAtSend),
          }));
          return userMessage;
        },
      );
      if (!outcome.ok) return outcome;

      const { conversation } = outcome.value;
      moveDraftEnvironment(get(), conversation, places.environment, stateAtSend);
      return { ok: true, value: conversation };
    },
  });
}
