import type { Conversation } from '@velmora/core/conversation/conversation';
import type { Message } from '@velmora/core/conversation/message';
import type { AiChatState } from '../store/ai-chat-state';

export interface RunOverlay {
  /** Null if the run sends no new message. */
  user: Message | null;
  ai: Message;
  userNeedsAttachments: boolean;
}

/** A request whose response streams a reply, and what is shown meanwhile. */
export interface StreamRun {
  /** Looks up values for the request. If the run is stopped meanwhile, the request is not sent. */
  prepare?(): Promise<unknown>;
  open(signal: AbortSignal): Promise<Response>;
  overlay: RunOverlay;
  /** True if the caller already keeps other windows from asking in this conversation. */
  isInTurn?: boolean;
  /** The ids of the messages that the reply replaces. */
  hideLocalIds?: readonly string[];
  /** The next two functions return further changes of the state, which are applied together with those of the event. */
  onConversation?(conversation: Conversation, state: AiChatState): Partial<AiChatState>;
  onTaskStarted?(conversation: Conversation, state: AiChatState): Partial<AiChatState>;
  /** Called with the sentence of an `error` event, or with null if the run ended before the stream opened. */
  onError?(sentence: string | null): void;
  /** Called as soon as the site has saved the person's message, long before the reply ends. */
  onSaved?(): void;
}

/** Each value is null until its event was received. */
export interface Received {
  conversation: Conversation | null;
  userMessage: Message | null;
  aiMessage: Message | null;
  /** The sentence of an `error` event. */
  error: string | null;
}

/** What a run has received, whether it succeeded or not. */
export interface RunResult extends Received {
  /** False if the site may not have saved the person's message. It is then shown as unsent. */
  isSaved: boolean;
  /** Only set if `isSaved` is false. "unsure" means that the site may have saved the message. */
  failure: 'not posted' | 'refused' | 'unsure' | null;
  /** The site's sentence about why it has refused the message. */
  refusal: string | null;
  /** The id of the row of the person's message. Null if the run sends none. */
  promptId: string | null;
}
