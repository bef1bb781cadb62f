/*
 * Turns the events of one reply stream into patches of the two overlay messages, and notes the
 * saved rows in `received`. The caller keeps that same object and reads it after the stream has
 * ended, to decide whether the message was saved and the reply is complete. The text, thinking and
 * parts so far live in the closure of `replyWriter`, so each run needs its own handlers.
 */
import type { StreamHandlers } from '@velmora/core/ai-agent/reply/reply-events';
import {
  withThinking,
  withToolCall,
  withToolResult,
  withToolsAsked,
  withWords,
} from '@velmora/core/ai-agent/reply/reply-part-builders';
import type { ReplyPart } from '@velmora/core/ai-agent/reply/reply-parts';
import type { Message } from '@velmora/core/conversation/message';
import type { AiChatStore } from '../store/ai-chat-state';
import { failReply } from './run-clean-up';
import { streamErrorContent } from './stream-failure-words';
import type { Received, StreamRun } from './stream-run';

/** Updates the overlay messages of a run from its events, and collects the saved rows in `received`. */
export function streamEventHandlers(
  chat: AiChatStore,
  run: StreamRun,
): { handlers: StreamHandlers; received: Received } {
  const { user, ai } = run.overlay;
  const received: Received = { conversation: null, userMessage: null, aiMessage: null, error: null };
  const writeReply = (patch: Partial<Message>) => chat.getState().patchOverlay(ai.id, patch);

  const handlers: StreamHandlers = {
    ...replyWriter(writeReply),

    onConversation(conversation) {
      received.conversation = conversation;
      // The overlay and the run's own changes go into one update, so no subscriber sees the new
      // conversation id without them.
      chat.setState((state) => ({
        overlay: state.overlay.map((message) =>
          message.id === ai.id || message.id === user?.id
            ? { ...message, conversation_id: conversation.id }
            : message,
        ),
        ...run.onConversation?.(conversation, state),
      }));
    },

    onUserMessage(row) {
      received.userMessage = row;
      run.onSaved?.();
      // A run without a new message still records the row and calls `onSaved`, but has no prompt
      // to patch.
      if (!user) return;
      chat.getState().patchOverlay(user.id, { realId: row.id });
      // A failed reply is kept or dropped later by whether the question it follows is still there.
      writeReply({ follows: [row.id] });
    },

    onComplete(row) {
      received.aiMessage = row;
      // The clean-up waits for the row with this id, which may differ from the one set at the
      // start.
      writeReply({ realId: row.id });
      // If a message is sent again, its reply may be finished already, and is not streamed again.
      const shown = chat.getState().overlay.find(({ id }) => id === ai.id);
      // An empty list means that no part was streamed. If there are parts, they already hold the
      // reply and are kept.
      if (row.content && shown?.replyParts?.length === 0)
        writeReply({ content: row.content, metadata: row.metadata, replyParts: null, isTyping: false });
    },

    // The site has started a task from the message, so there is no reply.
    onTaskStarted({ conversation_id, message: row }) {
      received.userMessage = row;
      run.onSaved?.();
      // Without an earlier conversation event of the same id there is nothing to pass on, and the
      // run's `onTaskStarted` is not called.
      const started = received.conversation?.id === conversation_id ? received.conversation : null;
      chat.setState((state) => ({
        overlay: state.overlay
          .filter((message) => message.id !== ai.id)
          .map((message) => (message.id === user?.id ? { ...message, realId: row.id } : message)),
        ...(started && run.onTaskStarted?.(started, state)),
      }));
    },

    onError(sentence) {
      received.error = sentence;
      failReply(chat, ai.id, streamErrorContent(sentence));
      run.onError?.(sentence);
    },
  };
  return { handlers, received };
}

/** The handlers of the events that contain the reply itself. */
function replyWriter(write: (patch: Partial<Message>) => void): StreamHandlers {
  let content = '';
  let thinking = '';
  let parts: readonly ReplyPart[] = [];
  // `patch` is spread last, so it can override the defaults. Any part ends the typing state.
  const show = (next: ReplyPart[], patch?: Partial<Message>) => {
    parts = next;
    write({ replyParts: parts, isTyping: false, ...patch });
  };

  return {
    onText(words) {
      content += words;
      // The whole text is written each time, not the new piece: 好 and then 了 give 好了.
      show(withWords(parts, words), { content });
    },
    onToolCall: (call) => show(withToolCall(parts, call)),
    onToolResult: (result) => show(withToolResult(parts, result)),

    onReasoning(phase, words) {
      const next = withThinking(parts, phase, words);
      // A new phase of thinking starts from an empty text, so `thinking` holds only the latest
      // one.
      if (phase === 'start') show(next, { isThinking: true, thinking: (thinking = '') });
      if (phase === 'delta') show(next, { thinking: (thinking += words) });
      if (phase === 'end') show(next, { isThinking: false });
    },

    onToolApprovalRequest(pause) {
      const names = pause.requests.map((request) => request.name);
      // A reply with `toolApproval` counts as saved and is not marked as cut when the stream ends
      // here.
      show(withToolsAsked(parts, names), {
        toolApproval: { status: 'pending', ...pause },
        isThinking: false,
      });
    },
  };
}
