/*
 * Describes the requests for AI conversations and their messages: method, path, and the valibot
 * shapes of what is sent and answered. The shapes at the top are shared between entries, so a
 * change to one affects each request that uses it. Each entry that is not a GET also sets
 * `whenLost`.
 */
import * as v from 'valibot';
import { messageShape } from '../../conversation/requests/conversation-shapes';
import { endpoint, idAsText, numberAsText, rowsOf } from '../../http/endpoint';
import { AI_CONVERSATION_PATH, AI_CONVERSATIONS_PATH, AI_MESSAGE_PATH } from './ai-conversation-path';
import { aiConversationShape } from './ai-conversation-shape';
import { pointUsageShape } from './point-usage-shape';

/**
 * `read` and `update` both answer with the whole conversation under `data`. `continueFrom` does
 * not fit this shape, because its conversation stands under `conversation`.
 */
const oneConversationShape = v.object({ data: aiConversationShape });
/**
 * Serves as the body of `saveVisibility` and, inside `data`, as its answer, so a new choice added
 * here is accepted in both directions.
 */
const visibilityShape = v.object({ visibility: v.picklist(['private', 'public']) });

/**
 * One found message with the conversation it belongs to. A `created_at` that is missing or null is
 * read as null, so code that shows a hit must cope with having no time.
 */
const contentHitShape = v.object({
  conversation: aiConversationShape,
  message: v.object({ id: idAsText, created_at: v.nullish(v.string(), null), excerpt: v.string() }),
});

/**
 * `read` and `update` share one path and differ only in their method. In the body of `update` only
 * `work_folder_id` accepts null; the other fields must be text or be left out. The two toggles
 * send no body, so the request does not say which state is wanted, and the caller learns the new
 * one from `is_starred` or `is_archived`. The answer of `toolCallDetail` is checked only as far as
 * `data`, so a broken detail passes here and becomes null in `toolCallDetailOf`.
 */
export const aiConversationEndpoints = {
  /** The path of `read` matches this one too, so a server must check this one first. */
  searchContents: endpoint({
    method: 'GET',
    path: `${AI_CONVERSATIONS_PATH}/search`,
    query: v.object({ query: v.string(), archived: v.picklist(['0', '1']), page: numberAsText }),
    answer: v.object({
      data: rowsOf(contentHitShape),
      meta: v.object({ current_page: v.number(), has_more: v.boolean() }),
    }),
  }),
  read: endpoint({ method: 'GET', path: AI_CONVERSATION_PATH, answer: oneConversationShape }),
  /** Changes only the fields that are sent. A `work_folder_id` of null removes the Environment. */
  update: endpoint({
    method: 'PUT',
    path: AI_CONVERSATION_PATH,
    body: v.object({
      model: v.optional(v.string()),
      thinking_level: v.optional(v.string()),
      work_folder_id: v.nullish(v.string()),
      browser_computer_id: v.optional(v.string()),
    }),
    whenLost: 'again',
    isPatient: true,
    answer: oneConversationShape,
  }),
  saveVisibility: endpoint({
    method: 'PUT',
    path: `${AI_CONVERSATION_PATH}/visibility`,
    body: visibilityShape,
    whenLost: 'again',
    answer: v.object({ data: visibilityShape }),
  }),
  markRead: endpoint({
    method: 'POST',
    path: `${AI_CONVERSATION_PATH}/mark-read`,
    whenLost: 'again',
    does: 'act',
    answer: 'none',
  }),
  toggleStar: endpoint({
    method: 'POST',
    path: `${AI_CONVERSATION_PATH}/toggle-star`,
    whenLost: 'if-missing',
    does: 'set',
    isPatient: true,
    answer: v.object({ is_starred: v.boolean() }),
  }),
  toggleArchive: endpoint({
    method: 'POST',
    path: `${AI_CONVERSATION_PATH}/toggle-archive`,
    whenLost: 'if-missing',
    does: 'set',
    isPatient: true,
    answer: v.object({ is_archived: v.boolean() }),
  }),
  searchMessages: endpoint({
    method: 'GET',
    path: `${AI_CONVERSATION_PATH}/messages/search`,
    query: v.object({ query: v.string() }),
    answer: v.object({ data: rowsOf(messageShape) }),
  }),
  continueFrom: endpoint({
    method: 'POST',
    path: `${AI_MESSAGE_PATH}/continue`,
    whenLost: 'look',
    answer: v.object({ conversation: aiConversationShape }),
  }),
  pointUsage: endpoint({
    method: 'GET',
    path: `${AI_CONVERSATION_PATH}/point-usage`,
    answer: v.object({ data: pointUsageShape }),
  }),
  /** `data` is a `ToolCallDetail`, which `toolCallDetailOf` reads. */
  toolCallDetail: endpoint({
    method: 'GET',
    path: `${AI_MESSAGE_PATH}/tool-calls/:position`,
    answer: v.object({ data: v.unknown() }),
  }),
};
