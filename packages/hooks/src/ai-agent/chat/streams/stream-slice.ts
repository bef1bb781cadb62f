import { DRAFT_CONVERSATION_ID } from '@velmora/core/ai-agent/conversation/ai-conversation';
import type { StreamHandlers } from '@velmora/core/ai-agent/reply/reply-events';
import type { Message } from '@velmora/core/conversation/message';
import { waitForSite } from '@velmora/core/http/check-site';
import { readConversationOfAiMessage } from '@velmora/sync/ai-agent/ai-conversation-reads';
import { shallow } from 'zustand/vanilla/shallow';
import type { AiChatParts } from '../ai-chat-parts';
import { readLocally } from '../entry/find-ai-conversation';
import type { AiSliceCreator } from '../store/ai-chat-state';
import { conversationOnScreen } from '../store/conversation-slice';
import { aiAnswerIn } from './ai-answer';
import { readRun } from './read-run';
import { cleanUpRun, hideReplaced, settleReply } from './run-clean-up';
import { createRunningStreams, isUnnamed } from './running-streams';
import { streamEventHandlers } from './stream-event-handlers';
import type { RunResult, StreamRun } from './stream-run';

export interface AiStreamSlice {
  /** Whether a reply or a save is in progress for the open conversation. */
  sending: boolean;
  /** Whether a reply is being streamed in the open conversation. */
  streamOpen: boolean;
  /** All conversations in which a reply is being streamed, without the draft. */
  streamingConversationIds: readonly string[];
  /** The last reply that has streamed to its end, to a stop or to a question. The site has saved it. */
  streamedReply: Pick<Message, 'id' | 'conversation_id'> | null;
  /** Resolves when the stream has ended, and never rejects. */
  runStream(run: StreamRun): Promise<RunResult>;
  /**
   * Sets `sending` for the conversation during a request without a streamed reply. The id of a draft changes when the
   * person leaves it, so `request` gets a function that returns the present one.
   */
  whileSending<Answer>(
    conversationId: string,
    request: (idNow: () => string) => Promise<Answer>,
  ): Promise<Answer>;
  /** Stops the reply of the open conversation. */
  abortStream(): void;
  /**
   * Called for a new draft. A first message that is still being sent must neither be shown in it nor block its send
   * box, and keeps what was typed after it. Returns whether there is one.
   */
  leaveDraftBehind(): boolean;
  followStreamsOnScreen(): void;
  /**
   * Removes what failed or stopped runs have left in a conversation. A failed reply stays below its question, unless
   * the site does not have the question or `askedAgain` contains it.
   */
  dropUnsavedMessages(conversationId: string, askedAgain?: readonly string[]): void;
}

export function createAiStreamSlice(parts: AiChatParts): AiSliceCreator<AiStreamSlice> {
  const { timers } = parts;
  const streams = createRunningStreams(parts);
  const saves = new Set<{ conversationId: string }>();
  /** Overlay messages that may never get a row. They are kept, so that the person can read what happened. */
  const unsavedIds = new Set<string>();
  let abandonedDrafts = 0;

  return (set, get, chat) => ({
    sending: false,
    streamOpen: false,
    streamingConversationIds: [],
    streamedReply: null,

    async runStream(run) {
      const { user, ai } = run.overlay;
      const stream = streams.start(ai.conversation_id, ai.realId);
      get().followStreamsOnScreen();
      const hiddenRowIds = hideReplaced(chat, run.hideLocalIds ?? [], run.overlay);
      get().dropUnsavedMessages(ai.conversation_id, ai.follows);
      if (user) get().pushOverlay(user);
      get().pushOverlay(ai);

      const { handlers, received } = streamEventHandlers(chat, run);
      const following: StreamHandlers = {
        ...handlers,
        onConversation(conversation) {
          // No other window could ask in a conversation that did not exist yet, so this is early enough.
          if (isUnnamed(stream.conversationId)) aiAnswerIn(parts.http, conversation.id).begin(reading);
          stream.conversationId = conversation.id;
          handlers.onConversation?.(conversation);
          get().followStreamsOnScreen();
        },
        // The title of the conversation may follow much later.
        onComplete(row) {
          handlers.onComplete?.(row);
          set({ streamedReply: { id: row.id, conversation_id: stream.conversationId } });
        },
      };
      const { signal } = stream.controller;
      let hasSynced = false;
      const isComplete = () => received.aiMessage !== null || hasSynced;
      const onPost = () => void (stream.posted = true);
      const prepare = () => Promise.all([waitForSite(parts.http), run.prepare?.()]);
      const reading = readRun(chat, { ...run, prepare }, following, {
        signal,
        isComplete,
        onPost,
        onSynced: () => void (hasSynced = true),
        timers,
      });
      if (!run.isInTurn) aiAnswerIn(parts.http, stream.conversationId).begin(reading);
      const { opened, refused, refusal } = await reading;
      // The stream of a first message may end before it has named the conversation.
      if (user?.realId && isUnnamed(stream.conversationId)) {
        const created = await readLocally(chat, user.realId, readConversationOfAiMessage);
        if (created) following.onConversation?.(created);
      }

      const stopped = stream.stopping || signal.aborted;
      settleReply(chat, ai.id, { cut: !stopped && !isComplete() });
      const reply = get().overlay.find(({ id }) => id === ai.id);
      if (reply?.realId && !received.aiMessage && !reply.failed && !reply.isCut)
        set({ streamedReply: { id: reply.realId, conversation_id: stream.conversationId } });
      const isSaved = received.userMessage !== null || isComplete() || (opened && stopped);
      // The list now shows the message as unsent, with its pictures.
      if (user && !isSaved) for (const { id } of [user, ai]) get().removeOverlay(id);
      for (const id of cleanUpRun(chat, run.overlay, received, hiddenRowIds)) unsavedIds.add(id);
      // The draft of this first message is never shown again.
      if (isUnnamed(stream.conversationId) && stream.conversationId !== DRAFT_CONVERSATION_ID)
        get().dropUnsavedMessages(stream.conversationId);
      if (streams.end(stream)) {
        get().followStreamsOnScreen();
        if (stream.conversationId === conversationOnScreen(get())) set({ aiProcessing: false });
      }
      const reason = !stream.posted ? 'not posted' : refused ? 'refused' : 'unsure';
      return {
        ...received,
        isSaved,
        failure: isSaved ? null : reason,
        refusal: refusal ?? received.error,
        promptId: user?.realId ?? null,
      };
    },

    async whileSending(conversationId, request) {
      const save = { conversationId };
      saves.add(save);
      get().followStreamsOnScreen();
      try {
        return await request(() => save.conversationId);
      } finally {
        saves.delete(save);
        get().followStreamsOnScreen();
      }
    },

    abortStream: () => streams.stopIn(conversationOnScreen(get())),

    leaveDraftBehind() {
      const id = `${DRAFT_CONVERSATION_ID} left ${++abandonedDrafts}`;
      const works = [...saves, ...streams.all()].filter(
        ({ conversationId }) => conversationId === DRAFT_CONVERSATION_ID,
      );
      for (const work of works) work.conversationId = id;
      set(({ overlay, boxesFromDraft, draftBox }) => ({
        overlay: overlay.map((message) =>
          message.conversation_id === DRAFT_CONVERSATION_ID ? { ...message, conversation_id: id } : message,
        ),
        ...(works.length > 0 && { boxesFromDraft: { ...boxesFromDraft, [draftBox]: draftBox } }),
      }));
      get().followStreamsOnScreen();
      return works.length > 0;
    },

    followStreamsOnScreen() {
      const onScreen = conversationOnScreen(get());
      const streamOpen = streams.isStreamingIn(onScreen);
      const ids = streams.namedConversationIds();
      set({
        streamOpen,
        sending: streamOpen || [...saves].some((save) => save.conversationId === onScreen),
        ...(!shallow(ids, get().streamingConversationIds) && { streamingConversationIds: ids }),
      });
    },

    dropUnsavedMessages(conversationId, askedAgain = []) {
      const unsaved = get().overlay.filter(
        (message) => message.conversation_id === conversationId && unsavedIds.has(message.id),
      );
      const goneIds = [...askedAgain, ...unsaved.map((message) => message.realId)];
      for (const { id, failed, follows = [] } of unsaved) {
        if (failed && !follows.some((rowId) => goneIds.includes(rowId))) continue;
        unsavedIds.delete(id);
        get().releaseOverlay(id);
      }
    },
  });
}
