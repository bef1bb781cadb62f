/*
 * Describes the requests about conversations and customer chats as data: method, path, what may be
 * sent and what the answer must look like. `conversation-requests.ts` hands these entries to
 * `call` together with the path parameters, query or body. Answers that hold a conversation still
 * have to go through `chatOf`, which fills in what the site left out.
 */
import * as v from 'valibot';
import { endpoint, idAsText, rowsOf } from '../../http/endpoint';
import { CONVERSATION_API_PATH, MESSAGE_API_PATH } from '../message-api-path';
import { chatAnswerShape, employeeShape } from './conversation-shapes';

const ids = v.array(v.string());
/**
 * Shared by the endpoints that answer with a whole conversation. Its title, metadata and
 * participants can be `undefined`, so `data` is not yet a `Conversation`.
 */
const oneConversationShape = v.object({ data: chatAnswerShape });
const employeesShape = v.object({ data: rowsOf(employeeShape) });
/**
 * A missing or null `place` becomes an empty string, which lets `WorkflowCandidate` declare it as
 * plain text. A name is required.
 */
const workflowsShape = rowsOf(v.object({ id: idAsText, name: v.string(), place: v.nullish(v.string(), '') }));

/**
 * Paths built on `CONVERSATION_API_PATH` need `conversationId` in `params`. The answer fields of
 * the two toggles have the same names as the marks passed to `markSetter`, so rename them
 * together. `create` has `look` for a lost response, and `createConversation` supplies the
 * function that does the looking.
 */
export const conversationEndpoints = {
  read: endpoint({ method: 'GET', path: CONVERSATION_API_PATH, answer: oneConversationShape }),
  create: endpoint({
    method: 'POST',
    path: `${MESSAGE_API_PATH}/conversations`,
    body: v.object({
      type: v.literal('internal'),
      title: v.optional(v.string()),
      participant_ids: ids,
      is_group: v.optional(v.boolean()),
    }),
    whenLost: 'look',
    answer: oneConversationShape,
  }),
  update: endpoint({
    method: 'PUT',
    path: CONVERSATION_API_PATH,
    body: v.object({
      title: v.nullable(v.string()),
      participant_ids: ids,
      admin_ids: ids,
      workflow_ids: v.optional(ids),
    }),
    whenLost: 'again',
    answer: oneConversationShape,
  }),
  toggleStar: endpoint({
    method: 'POST',
    path: `${CONVERSATION_API_PATH}/toggle-star`,
    whenLost: 'if-missing',
    does: 'set',
    isPatient: true,
    answer: v.object({ is_starred: v.boolean() }),
  }),
  toggleArchive: endpoint({
    method: 'POST',
    path: `${CONVERSATION_API_PATH}/toggle-archive`,
    whenLost: 'if-missing',
    does: 'set',
    isPatient: true,
    answer: v.object({ is_archived: v.boolean() }),
  }),
  markRead: endpoint({
    method: 'POST',
    path: `${CONVERSATION_API_PATH}/mark-read`,
    whenLost: 'again',
    does: 'act',
    answer: 'none',
  }),
  employees: endpoint({
    method: 'GET',
    path: `${MESSAGE_API_PATH}/employees`,
    query: v.object({ search: v.optional(v.string()), include_ids: v.optional(ids) }),
    answer: employeesShape,
  }),
  workflowCandidates: endpoint({
    method: 'GET',
    path: `${CONVERSATION_API_PATH}/workflow-candidates`,
    query: v.object({ search: v.optional(v.string()) }),
    answer: v.object({ data: workflowsShape, members: v.nullish(workflowsShape, []) }),
  }),
};

/**
 * `managerUsers` answers with the same rows as `employees` but takes no search text or ids.
 */
export const customerEndpoints = {
  managerUsers: endpoint({
    method: 'GET',
    path: `${MESSAGE_API_PATH}/external-managers`,
    answer: employeesShape,
  }),
  updateManagers: endpoint({
    method: 'PUT',
    path: `${CONVERSATION_API_PATH}/managers`,
    body: v.object({ user_ids: ids }),
    whenLost: 'again',
    answer: oneConversationShape,
  }),
  refreshProfile: endpoint({
    method: 'POST',
    path: `${CONVERSATION_API_PATH}/refresh-profile`,
    whenLost: 'again',
    does: 'act',
    answer: oneConversationShape,
  }),
};
