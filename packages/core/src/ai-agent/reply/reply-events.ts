/*
 * Turns one named event of a reply into at most one handler call. `dispatchReplyEvent` picks the
 * check by name, `parsed` or a tool reader turns bad data into null, and `withRead` then skips the
 * handler. No state is kept between events, so their order is up to the caller. An exception from
 * a handler passes through to the caller, and `parseSSEEvents` swallows it there.
 */
import * as v from 'valibot';
import { idAsText } from '../../http/endpoint';
import type { Conversation } from '../../conversation/conversation';
import type { Message } from '../../conversation/message';
import { messageShape } from '../../conversation/requests/conversation-shapes';
import { isFilledText } from '../../text/is-filled-text';
import { isPlainRecord } from '../../value/is-plain-record';
import {
  readToolApprovalRequestEvent,
  type SentToolRequest,
  type ToolApprovalPause,
} from '../approval/tool-approval';
import { aiConversationShape } from '../requests/ai-conversation-shape';
import { type ToolCall, toolCallOf, type ToolResult, toolResultOf } from './tool-call';

/** The events of a reply's stream by name, each with the data that the site sends. */
export interface ReplyEvents {
  /**
   * The input type is the data before the shape fills in defaults or converts values. The handlers
   * receive the output type instead.
   */
  conversation: v.InferInput<typeof aiConversationShape>;
  user_message: v.InferInput<typeof messageShape>;
  text: { text: string };
  reasoning: { type: 'start' | 'delta' | 'end'; content?: string };
  /**
   * `toolCallOf` refuses a call only if it is no record or its name is no string. A broken label
   * or subject becomes null, and a broken position or arguments are left out.
   */
  tool_call: Partial<ToolCall> & Pick<ToolCall, 'name'>;
  /**
   * These three are what `numberedCallOf` requires. Without a valid position the result could not
   * be matched to its call.
   */
  tool_result: Partial<ToolResult> & Pick<ToolResult, 'position' | 'name' | 'status'>;
  tool_approval_request: Pick<ToolApprovalPause, 'expires_at'> & { requests: SentToolRequest[] };
  complete: v.InferInput<typeof messageShape>;
  title_updated: { title: string };
  task_started: { conversation_id: string; message: v.InferInput<typeof messageShape> };
  error: { message: string };
}

/**
 * A caller passes only the handlers it needs. An event without a handler has no effect.
 */
export interface StreamHandlers {
  onConversation?(conversation: Conversation): void;
  onUserMessage?(row: Message): void;
  onText?(words: string): void;
  onReasoning?(phase: string, words: string): void;
  onToolCall?(call: ToolCall): void;
  onToolResult?(result: ToolResult): void;
  onToolApprovalRequest?(pause: ToolApprovalPause): void;
  onComplete?(row: Message): void;
  onTitleUpdated?(title: string): void;
  onTaskStarted?(started: { conversation_id: string; message: Message }): void;
  onError?(sentence: string): void;
}

/**
 * Calls the handler for an event. An event with an unknown name or broken data is dropped, except for an error or a
 * request for approval: these end or pause the reply even if their data is broken.
 */
export function dispatchReplyEvent(name: string, data: unknown, on: StreamHandlers): void {
  // The empty record lets `fields.text` be read even if the data is null, which would otherwise
  // throw. The missing field then fails its own check.
  const fields = isPlainRecord(data) ? data : {};
  switch (name) {
    case 'conversation':
      return withRead(parsed(aiConversationShape, data), (row) => on.onConversation?.(row));
    case 'user_message':
      return withRead(parsed(messageShape, data), (row) => on.onUserMessage?.(row));
    case 'text':
      return withRead(parsed(v.string(), fields.text), (words) => on.onText?.(words));
    case 'reasoning':
      // Any text passes as the phase here. `withThinking` is what ignores a phase it does not
      // know.
      return withRead(parsed(reasoningShape, data), ({ type, content }) => on.onReasoning?.(type, content));
    case 'tool_call':
      return withRead(toolCallOf(data), (call) => on.onToolCall?.(call));
    case 'tool_result':
      return withRead(toolResultOf(data), (result) => on.onToolResult?.(result));
    case 'tool_approval_request':
      return on.onToolApprovalRequest?.(readToolApprovalRequestEvent(data));
    case 'complete':
      return withRead(parsed(messageShape, data), (row) => on.onComplete?.(row));
    case 'title_updated':
      return withRead(parsed(v.string(), fields.title), (title) => on.onTitleUpdated?.(title));
    case 'task_started':
      return withRead(parsed(taskStartedShape, data), (started) => on.onTaskStarted?.(started));
    case 'error':
      // An empty message, as in `{ message: '' }`, also gives "Stream error", so the handler
      // always gets words to show.
      return on.onError?.(isFilledText(fields.message) ? fields.message : 'Stream error');
  }
}

/**
 * A "start" or "end" event may leave out its content or send null. Both become '', so the handler
 * always gets a string.
 */
const reasoningShape = v.object({ type: v.string(), content: v.nullish(v.string(), '') });
const taskStartedShape = v.object({ conversation_id: idAsText, message: messageShape });

/**
 * Null means that the check failed, so a shape whose valid output can be null must not be used
 * here: its event would be dropped.
 */
function parsed<Shape extends v.GenericSchema>(shape: Shape, data: unknown): v.InferOutput<Shape> | null {
  const result = v.safeParse(shape, data);
  return result.success ? result.output : null;
}

function withRead<Value>(value: Value | null, handle: (value: Value) => void): void {
  // Compares with null instead of testing for truth, so that an empty string, such as a cleared
  // title, still reaches the handler.
  if (value !== null) handle(value);
}
