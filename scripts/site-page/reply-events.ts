import type { ReplyEvents } from '@velmora/core/ai-agent/reply/reply-events';
import { aiConversationShape } from '@velmora/core/ai-agent/requests/ai-conversation-shape';
import { messageShape } from '@velmora/core/conversation/requests/conversation-shapes';
import { shapeWords } from './shape-words';

const message = shapeWords(messageShape, { onlyRequired: true });

/** The server-sent events with which the site streams a reply of the agent, each with its data. */
export const REPLY_EVENTS: Record<keyof ReplyEvents, string> = {
  conversation: shapeWords(aiConversationShape, { onlyRequired: true }),
  user_message: message,
  text: '{text}',
  reasoning: '{type: "start" or "delta" or "end", content?}',
  tool_call: '{name, position?: number, label?, subject?, arguments?}',
  tool_result: '{position: number, name, status, label?, subject?, result?}',
  tool_approval_request: '{expires_at?, requests: [{id, name, arguments?, label?, reason?}]}',
  complete: message,
  title_updated: '{title}',
  task_started: `{conversation_id, message: ${message}}`,
  error: '{message}',
};
