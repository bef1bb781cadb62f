import * as v from 'valibot';
import { endpoint } from '../../http/endpoint';
import { AI_CONVERSATION_PATH, AI_CONVERSATIONS_PATH, AI_MESSAGE_PATH } from './ai-conversation-path';

// All responses but that of `stop` are streams of a reply's events (`ReplyEvents`). The site saves the person's message
// under `client_id` and the reply under `ai_client_id`.

const text = v.nullish(v.string());
const assetIds = v.optional(v.array(v.string()), []);

/** `draws_tool_approval` tells the site that this client can show approval cards, so the reply may pause for one. */
const everyStreamEntries = { ai_client_id: v.string(), draws_tool_approval: v.optional(v.literal('1')) };
const askEntries = { model: text, thinking_level: text, time_zone: text };
const taskPlaceEntries = { work_folder_id: text, browser_computer_id: text };

/**
 * With `mode` "auto", the site may start a task instead of replying. It uses the folder and computer that are sent
 * here.
 */
const sendEntries = {
  ...everyStreamEntries,
  message: v.optional(v.string(), ''),
  client_id: v.string(),
  ...askEntries,
  mode: v.optional(v.literal('auto')),
  ...taskPlaceEntries,
  asset_ids: assetIds,
};

export const replyStreamEndpoints = {
  firstMessage: endpoint({
    method: 'POST',
    path: `${AI_CONVERSATIONS_PATH}/stream`,
    form: v.object({ ...sendEntries, custom_agent_id: text }),
    whenLost: 'look',
    isLong: true,
    isFoundAtOnce: true,
    answer: 'events',
  }),
  reply: endpoint({
    method: 'POST',
    path: `${AI_CONVERSATION_PATH}/stream`,
    form: v.object(sendEntries),
    whenLost: 'look',
    isLong: true,
    isFoundAtOnce: true,
    answer: 'events',
  }),
  /**
   * The path holds the id of the last prompt. The site deletes the rows after it. A request with `client_id` is an
   * edit, and replaces the prompt too.
   */
  askAgain: endpoint({
    method: 'POST',
    path: `${AI_MESSAGE_PATH}/ask-again`,
    form: v.object({
      ...everyStreamEntries,
      ...askEntries,
      message: text,
      client_id: text,
      asset_ids: assetIds,
    }),
    whenLost: 'unsure',
    isLong: true,
    answer: 'events',
  }),
  toolApproval: endpoint({
    method: 'POST',
    path: `${AI_MESSAGE_PATH}/tool-approval/stream`,
    form: v.object({
      ...everyStreamEntries,
      decision: v.picklist(['approve', 'reject']),
      ...taskPlaceEntries,
    }),
    whenLost: 'unsure',
    isLong: true,
    answer: 'events',
  }),
  /** Closing the stream does not stop the reply. This request does, and the site saves what was written so far. */
  stop: endpoint({
    method: 'POST',
    path: `${AI_CONVERSATIONS_PATH}/replies/:aiClientId/stop`,
    whenLost: 'again',
    does: 'set',
    isPatient: true,
    answer: 'none',
  }),
};
