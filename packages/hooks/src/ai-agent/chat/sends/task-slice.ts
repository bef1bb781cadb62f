/*
 * Sends a person's message as a task message, either into a conversation that is already a task or
 * as the one that turns a chat into a task. Both actions go through one local `save`, which passes
 * the message to `sendPersonMessage` and lets the caller supply the request. The switch sends its
 * picks along with the message, and changes the conversation's mode in the store only after the
 * save has succeeded.
 */
import type { EnvironmentPick } from '@velmora/core/ai-agent/environments/default-environment';
import { logError } from '@velmora/core/http/log-error';
import type { RequestOutcome } from '@velmora/core/http/request-outcome';
import { saveTaskMessage, type TaskMessage } from '@velmora/core/ai-agent/requests/task-requests';
import { MODE_ON_ENTRY } from '@velmora/core/ai-agent/send-box/task-mode';
import type { Message } from '@velmora/core/conversation/message';
import type { AiChatParts } from '../ai-chat-parts';
import type { AiSliceCreator } from '../store/ai-chat-state';
import { type SendBoxPicks, taskPlacesOf } from './send-fields';
import {
  type NotPosted,
  type SaveOutcome,
  sendPersonMessage,
  type TaskMessageInput,
} from './send-person-message';

export interface AiTaskSlice {
  /**
   * `beforeSave` runs when the message is already visible. If it returns a text, the message is not saved, and the text
   * says why. If it throws, the message is saved all the same.
   */
  sendTaskMessage(
    input: TaskMessageInput,
    beforeSave?: () => Promise<string | null>,
  ): Promise<SaveOutcome<Message>>;
  /** Sends the message that turns a Chat Mode conversation into a Task Conversation. */
  switchToTask(input: TaskMessageInput & SendBoxPicks): Promise<SaveOutcome<Message>>;
}

export function createAiTaskSlice(parts: AiChatParts): AiSliceCreator<AiTaskSlice> {
  const { http } = parts;

  return (set, get, chat) => {
    const save = (
      input: TaskMessageInput,
      request: (message: TaskMessage) => Promise<RequestOutcome<Message> | NotPosted>,
    ) => sendPersonMessage(parts, chat, input, request, (row) => row);

    return {
      sendTaskMessage: (input, beforeSave) =>
        save(input, async (message) => {
          // Without a `beforeSave` the result is undefined, and null or an empty text also counts
          // as no objection, so the message goes on to be saved.
          const notPosted = await beforeSave?.().catch((error: unknown) =>
            logError('Error before a task message:', error),
          );
          if (notPosted) return { ok: false, notPosted };
          return saveTaskMessage(http, input.conversationId, message);
        }),

      async switchToTask({ model, thinkingLevel, ...input }) {
        const { conversationId } = input;
        // Filled in by the request callback, so that the Environment that was sent can be
        // remembered after the save. It is an object because TypeScript would narrow a plain
        // variable to null, not seeing the assignment inside the callback.
        const sent: { environment: EnvironmentPick | null } = { environment: null };
        const picked = get().pickedEnvironments[conversationId];

        const outcome = await save(input, async (message) => {
          const { environment, computerId } = await taskPlacesOf(parts, picked);
          sent.environment = environment;
          // An empty model or thinking level is sent as null. Without an Environment, its id is
          // left undefined.
          const switchToTask = {
            model: model || null,
            thinkingLevel: thinkingLevel || null,
            environmentId: environment?.id,
            browserComputerId: computerId,
          };
          return saveTaskMessage(http, conversationId, { ...message, switchToTask });
        });
        if (!outcome.ok) return outcome;

        const { forgetDraftEnvironment, rememberTaskEnvironment, activeConversation: open } = get();
        rememberTaskEnvironment(conversationId, {
          environment: sent.environment,
          savedAt: outcome.value.created_at,
        });
        forgetDraftEnvironment(conversationId);
        // The person may have opened another conversation during the save. If A was switched while
        // B is now open, B must keep its mode.
        if (open?.id === conversationId) {
          set({ activeConversation: { ...open, mode: 'task' }, conversationMode: MODE_ON_ENTRY });
        }
        return outcome;
      },
    };
  };
}
