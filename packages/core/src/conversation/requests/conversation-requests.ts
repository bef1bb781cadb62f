import { call } from '../../http/endpoint';
import { afterSiteCheck } from '../../http/check-site';
import { lookInList } from '../../http/find-new';
import type { HttpClient } from '../../http/http-client';
import { isRetryable } from '../../http/is-retryable';
import { valueOrNull } from '../../http/request-outcome';
import type { Conversation, Employee, Participant } from '../conversation';
import { conversationEndpoints as endpoints } from './conversation-endpoints';
import { type ChatAnswer, chatOf } from './conversation-shapes';
import { markSetter } from './mark-setter';
import { isSameText } from '../../text/same-text';

// A failed request rejects, so that it is not mistaken for an empty list or a deleted conversation. Only the toggles
// and `markConversationRead` log their failure instead.

/**
 * Returns null if the conversation does not exist or the person has no access to it. What the site leaves out is taken
 * from the conversation that is already `known`.
 */
export async function readConversation(
  http: HttpClient,
  conversationId: string,
  known?: Conversation,
): Promise<Conversation | null> {
  try {
    return chatOf((await call(http, endpoints.read, { params: { conversationId } })).data, known);
  } catch (error) {
    if (isRetryable(error)) throw error;
    return null;
  }
}

/** Returns at most 30 people: everyone in `includeIds`, and those who match `search`. */
export async function readEmployees(
  http: HttpClient,
  { search, includeIds = [] }: { search?: string; includeIds?: readonly string[] } = {},
): Promise<Employee[]> {
  const query = { search: search || undefined, include_ids: [...includeIds] };
  return (await call(http, endpoints.employees, { query })).data;
}

export interface NewConversation {
  type: 'internal';
  title?: string;
  participantIds: readonly string[];
  isGroup?: boolean;
}

/**
 * If a one-on-one chat with this person already exists, it is returned and taken out of the archive. If the response
 * was lost, the new chat is looked for among the conversations on this device, which `readSynced` returns.
 */
export async function createConversation(
  http: HttpClient,
  { type, title, participantIds, isGroup }: NewConversation,
  readSynced: () => Promise<readonly Conversation[]> = async () => [],
): Promise<Conversation> {
  const body = {
    type,
    title: title || undefined,
    participant_ids: [...participantIds],
    is_group: isGroup,
  };
  const isMember = ({ participant_id: id }: Participant) => participantIds.includes(id);
  const isSent = (each: Conversation) =>
    each.type === type &&
    isSameText(each.title, body.title) &&
    // The person who makes the chat is in it too.
    each.participants.filter((member) => !isMember(member)).length <= 1 &&
    participantIds.every((id) => each.participants.some((member) => member.participant_id === id));
  const answerOf = ({ id }: Conversation) => call(http, endpoints.read, { params: { conversationId: id } });
  const lookForExisting = async () => {
    const found = (await readSynced()).find((each) => !each.is_archived && !each.is_group && isSent(each));
    return found ? answerOf(found) : null;
  };
  const look = isGroup
    ? lookInList(endpoints.create, { read: readSynced, isSent, answerOf })
    : lookForExisting;
  return chatOf((await call(http, endpoints.create, { body, look: afterSiteCheck(http, look) })).data);
}

export interface WorkflowCandidate {
  id: string;
  name: string;
  /** The name of the project or place that the workflow belongs to. */
  place: string;
}

/** `data` has the workflows that the group's admin may add, and `members` those that are in the group. */
export function readWorkflowCandidates(
  http: HttpClient,
  conversationId: string,
  search = '',
): Promise<{ data: WorkflowCandidate[]; members: WorkflowCandidate[] }> {
  return call(http, endpoints.workflowCandidates, {
    params: { conversationId },
    query: { search: search || undefined },
  });
}

export interface ChannelChanges {
  title: string | null;
  participantIds: readonly string[];
  adminIds: readonly string[];
  /** Leave this out to keep the group's workflows. */
  workflowIds?: readonly string[];
}

/** `readChanges` is called just before the request, to put the changes of a form over the newest group. */
export async function updateConversation(
  http: HttpClient,
  conversationId: string,
  readChanges: () => Promise<ChannelChanges>,
): Promise<ChatAnswer> {
  const body = async () => {
    const { title, participantIds, adminIds, workflowIds } = await readChanges();
    return {
      title,
      participant_ids: [...participantIds],
      admin_ids: [...adminIds],
      workflow_ids: workflowIds && [...workflowIds],
    };
  };
  return (await call(http, endpoints.update, { params: { conversationId }, body })).data;
}

/** Both functions return `wanted` once the site has stored it for this person, or null on a failure. */
export const toggleConversationStar = markSetter('is_starred', endpoints.read, endpoints.toggleStar);
export const toggleConversationArchive = markSetter('is_archived', endpoints.read, endpoints.toggleArchive);

export async function markConversationRead(http: HttpClient, conversationId: string): Promise<void> {
  await valueOrNull('marking as read', () => call(http, endpoints.markRead, { params: { conversationId } }));
}
