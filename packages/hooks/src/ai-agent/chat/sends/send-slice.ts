/*
 * Sends a message whose answer comes back as a stream, either as the first message of a new
 * conversation or as the next one in an open chat. Both ways go through one inner function, which
 * builds the overlay and the form fields from the same ids and hands them to `runStream`. That run
 * first reads the places a task would need, then opens the request. The inner function returns the
 * run's result with the Environment it read, and the two callers use that to give a chat that
 * became a task its Environment.
 */
import {
  DRAFT_CONVERSATION_ID,
  isTaskConversation,
} from '@velmora/core/ai-agent/conversation/ai-conversation';
import {
  streamChatReply,
  type StreamFields,
  streamWithFirstMessage,
} from '@velmora/core/ai-agent/requests/reply-stream-requests';
import { AUTO_PICK } from '@velmora/core/ai-agent/send-box/menu-pick';
import { MODE_ON_ENTRY } from '@velmora/core/ai-agent/send-box/task-mode';
import { assetIdsOf } from '@velmora/core/conversation/message-attachments';
import type { FindSent } from '@velmora/core/conversation/requests/message-requests';
import { createSentLook } from '../../../chat/sent-messages';
import type { AiChatParts } from '../ai-chat-parts';
import type { AiSliceCreator } from '../store/ai-chat-state';
import { createdConversationOpening } from '../store/conversation-slice';
import type { DraftAtPress } from './send-fields';
import type { RunResult, StreamRun } from '../streams/stream-run';
import {
  askFields,
  moveDraftEnvironment,
  NO_PLACES,
  agentIdToSend,
  rememberStartedTask,
  type SendBoxPicks,
  taskPlacesOf,
  type WrittenMessage,
} from './send-fields';
import { sendOverlay } from './send-overlay';

export interface StreamedSend extends WrittenMessage, SendBoxPicks, Pick<StreamRun, 'onSaved'> {
  /** Lets the site decide whether the message starts a task. */
  autoMode?: boolean;
}

/** Both functions resolve when the stream of the reply has ended. */
export interface AiSendSlice {
  /**
   * `draft` holds the id under which the draft sends and the state at the press. Without it, the
   * fixed draft id and the current state are used.
   */
  startConversation(
    send: StreamedSend & { agentId?: string | null; draft?: DraftAtPress },
  ): Promise<RunResult>;
  sendMessage(send: StreamedSend & { conversationId: string }): Promise<RunResult>;
}

/**
 * The request that a run makes. Each caller closes over its own conversation or Agent, so the
 * shared code passes only the common fields, the stop signal and the lookup.
 */
type Opener = (fields: StreamFields<'reply'>, signal: AbortSignal, findSent: FindSent) => Promise<Response>;

export function createAiSendSlice(parts: AiChatParts): AiSliceCreator<AiSendSlice> {
  const { http } = parts;

  return (_set, get) => {
    // `picked` is read when the send starts, so an Environment picked while the request is under
    // way does not change this message.
    const stream = async (
      conversationId: string,
      send: StreamedSend,
      open: Opener,
      picked = get().pickedEnvironments[conversationId],
      onConversation?: StreamRun['onConversation'],
    ) => {
      const { content, assets, clientId: sentId, model, autoMode = false } = send;
      const { overlay, clientId, aiClientId } = sendOverlay(parts, get(), {
        conversationId,
        content,
        assets,
        clientId: sentId,
        model,
      });
      const fields = {
        message: content,
        client_id: clientId,
        ai_client_id: aiClientId,
        ...askFields(parts, send),
        asset_ids: assetIdsOf(assets),
      };
      const findSent = createSentLook(get().localChatStore(), 'ai_messages', clientId);
      // Stays at `NO_PLACES` in a plain chat, where no place is read or sent.
      let places = NO_PLACES;

      const result = await get().runStream({
        overlay,
        isInTurn: true,
        onConversation,
        onSaved: send.onSaved,
        onTaskStarted: openStartedTask,
        // The message is already shown while this reads the Environment and the computer.
        async prepare() {
          // Only with `autoMode` can the site turn the message into a task, so only then are the
          // places looked up. `open` reads what is stored here and must therefore run afterwards.
          if (autoMode) places = await taskPlacesOf(parts, picked);
        },
        open(signal) {
          if (!autoMode) return open(fields, signal, findSent);
          const { environment, computerId } = places;
          return open(
            { ...fields, mode: AUTO_PICK, work_folder_id: environment?.id, browser_computer_id: computerId },
            signal,
            findSent,
          );
        },
      });
      // The Environment travels beside the result because the callers record it in different ways:
      // one moves it from a draft, the other keeps it for an open conversation.
      return { result, environment: places.environment };
    };

    return {
      async startConversation({ draft = { id: DRAFT_CONVERSATION_ID, state: get() }, ...send }) {
        const sent = draft.state;
        const { result, environment } = await stream(
          draft.id,
          send,
          (fields, ...rest) =>
            streamWithFirstMessage(
              http,
              { ...fields, custom_agent_id: agentIdToSend(parts, send.agentId) },
              ...rest,
            ),
          sent.pickedEnvironments[DRAFT_CONVERSATION_ID],
          (conversation, state) => createdConversationOpening(conversation, state, sent),
        );
        const { conversation } = result;
        // Needs both a conversation that came back as a task and an Environment that was read.
        // `get()` is the state after the stream, while `sent` is the one at the press, as the
        // person may have begun another draft since.
        if (conversation && isTaskConversation(conversation) && environment)
          moveDraftEnvironment(get(), conversation, environment, sent);
        return result;
      },

      async sendMessage({ conversationId, ...send }) {
        const open: Opener = (...sent) => streamChatReply(http, conversationId, ...sent);
        const { result, environment } = await stream(conversationId, send, open);
        // Runs after the stream has ended, because the result carries the conversation as the site
        // last named it.
        rememberStartedTask(get(), result.conversation, environment);
        return result;
      },
    };
  };
}

/** Shows the open conversation as the task that it has become, before its row has synced. */
export const openStartedTask: StreamRun['onTaskStarted'] = (conversation, { activeConversation }) =>
  activeConversation?.id === conversation.id && isTaskConversation(conversation)
    ? { activeConversation: conversation, conversationMode: MODE_ON_ENTRY }
    : {};
