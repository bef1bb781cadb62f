import type { Conversation } from '@velmora/core/conversation/conversation';
import type { Message } from '@velmora/core/conversation/message';
import type { HttpError } from '@velmora/core/http/http-client';
import type { AiChatState } from '../store/ai-chat-state';

export interface RunOverlay {
  /** Null when the run sends no message of the person's. */
  user: Message | null;
  ai: Message;
  userNeedsAttachments: boolean;
}

/** One request that answers with a reply's events, and what to show while it runs. */
export interface StreamRun {
  /** Looks up what the request will name. A run that is stopped meanwhile posts nothing. */
  prepare?(): Promise<void>;
  open(signal: AbortSignal): Promise<Response>;
  overlay: RunOverlay;
  /** The messages on screen that the reply replaces. */
  hideLocalIds?: readonly string[];
  /** These two return a further change, which joins the event's own so that no screen sees half of it. */
  onConversation?(conversation: Conversation, state: AiChatState): Partial<AiChatState>;
  onTaskStarted?(conversation: Conversation, state: AiChatState): Partial<AiChatState>;
  /** Told the sentence of an `error` event, or null when the run ended before its stream opened. */
  onError?(sentence: string | null): void;
  onRefused?(refusal: HttpError): void;
}

/** Each is null until its event has come. */
export interface Received {
  conversation: Conversation | null;
  userMessage: Message | null;
  aiMessage: Message | null;
}

/** What a run received before it ended, in whichever way. */
export interface RunResult extends Received {
  /** False when the site may not have the person's message, so that its words must not be thrown away. */
  kept: boolean;
  /** Only set when `kept` is false. "unsure" means that the site may have the message all the same. */
  failure: 'not posted' | 'refused' | 'unsure' | null;
  /** The id that the person's message has, or would have. Null when the run sends none. */
  promptId: string | null;
}
