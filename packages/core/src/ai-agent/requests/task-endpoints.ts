import * as v from 'valibot';
import { messageShape } from '../../conversation/requests/conversation-shapes';
import { endpoint } from '../../http/endpoint';
import { AI_CONVERSATION_PATH, AI_CONVERSATIONS_PATH, AI_MESSAGE_PATH } from './ai-conversation-path';
import { aiConversationShape } from './ai-conversation-shape';

// A Task Conversation has no streams. The site saves the person's message, and the replies arrive by sync.

const text = v.nullish(v.string());

const messageEntries = {
  client_id: v.string(),
  time_zone: text,
  asset_ids: v.optional(v.array(v.string()), []),
};
const runsOnEntries = { model: text, thinking_level: text, work_folder_id: text, browser_computer_id: text };

export const taskEndpoints = {
  start: endpoint({
    method: 'POST',
    path: `${AI_CONVERSATIONS_PATH}/with-message`,
    form: v.object({
      message: v.optional(v.string(), ''),
      mode: v.literal('task'),
      custom_agent_id: text,
      is_coding: v.optional(v.literal('1')),
      ...messageEntries,
      ...runsOnEntries,
    }),
    whenLost: 'look',
    answer: v.object({ data: v.object({ conversation: aiConversationShape, user_message: messageShape }) }),
  }),
  /** With `mode`, the site first switches a Chat Mode conversation to Task Mode, or refuses with a 422. */
  saveMessage: endpoint({
    method: 'POST',
    path: `${AI_CONVERSATION_PATH}/messages`,
    form: v.object({
      content: v.optional(v.string(), ''),
      mode: v.optional(v.literal('task')),
      ...messageEntries,
      ...runsOnEntries,
    }),
    whenLost: 'look',
    usesSettings: true,
    answer: v.object({ data: messageShape }),
  }),
  answerToolApproval: endpoint({
    method: 'POST',
    path: `${AI_MESSAGE_PATH}/tool-approval`,
    body: v.object({
      decision: v.picklist(['approve', 'reject']),
      allow_folder: v.optional(v.literal(true)),
      allow_site: v.optional(v.literal(true)),
    }),
    // The site refuses a second answer.
    whenLost: 'if-missing',
    answer: 'none',
  }),
  stopWork: endpoint({
    method: 'POST',
    path: `${AI_CONVERSATION_PATH}/stop-work`,
    whenLost: 'again',
    does: 'set',
    isPatient: true,
    answer: v.object({ notice: v.nullish(v.string(), null) }),
  }),
};
