import { afterSiteCheck } from '../../http/check-site';
import { call } from '../../http/endpoint';
import type { HttpClient } from '../../http/http-client';
import { outcomeOf, type RequestOutcome } from '../../http/request-outcome';
import type { MentionTarget, Message } from '../message';
import { messageEndpoints as endpoints } from './message-endpoints';

export interface ChatMessageFields {
  content: string;
  /** Also "text" for a message that has only pictures or files. */
  type?: 'text';
  /** A new UUID for each message, by which its row is found. */
  clientId: string;
  mentions?: readonly MentionTarget[];
  assetIds?: readonly string[];
}

/** The form fields of a message or a thread reply, in the order in which they are sent. */
export function chatMessageForm({
  content,
  type = 'text',
  clientId,
  mentions = [],
  assetIds = [],
}: ChatMessageFields) {
  return {
    content,
    type,
    client_id: clientId,
    mentions: mentionTargetsOf(mentions),
    asset_ids: [...assetIds],
  };
}

/** A request has only the kind and id of each mention. The site adds the name. */
export function mentionTargetsOf(mentions: readonly MentionTarget[]): MentionTarget[] {
  return mentions.map(({ kind, id }) => ({ kind, id }));
}

/** Looks among the synced rows for a message whose response was lost. Without one, nobody knows whether it was sent. */
export type FindSent = () => Promise<Omit<Message, 'sender'> | null>;

const lookWith = (findSent: FindSent) => async () => {
  const data = await findSent();
  return data && { data };
};

/** Rejects without logging, because the caller removes its optimistic message and tells the person. */
export async function sendConversationMessage(
  http: HttpClient,
  conversationId: string,
  fields: ChatMessageFields,
  findSent: FindSent = async () => null,
): Promise<Message> {
  const asked = { params: { conversationId }, form: chatMessageForm(fields), look: lookWith(findSent) };
  return { id: fields.clientId, ...(await call(http, endpoints.send, asked)).data };
}

/** Rejects without logging, like `sendConversationMessage`. A thread reply has no mentions. */
export async function sendThreadReply(
  http: HttpClient,
  messageId: string,
  { content, clientId, assetIds }: Pick<ChatMessageFields, 'content' | 'clientId' | 'assetIds'>,
  findSent: FindSent = async () => null,
): Promise<Message> {
  const { mentions: _, ...form } = chatMessageForm({ content, clientId, assetIds });
  const asked = { params: { messageId }, form, look: lookWith(findSent) };
  return { id: clientId, ...(await call(http, endpoints.reply, asked)).data };
}

export async function searchConversationMessages(
  http: HttpClient,
  conversationId: string,
  query: string,
): Promise<Message[]> {
  if (!conversationId) return [];
  return (await call(http, endpoints.search, { query: { query, conversation_id: conversationId } })).data;
}

export function addReaction(
  http: HttpClient,
  messageId: string,
  emoji: string,
): Promise<RequestOutcome<void>> {
  const asked = { params: { messageId }, body: { emoji } };
  return outcomeOf('adding reaction', () => call(http, endpoints.addReaction, asked));
}

/**
 * The site can only toggle a reaction, so one that is already gone would come back. `isGone` tells whether the rows on
 * this device show it no more.
 */
export function removeReaction(
  http: HttpClient,
  messageId: string,
  emoji: string,
  isGone: () => Promise<boolean>,
): Promise<RequestOutcome<void>> {
  const asked = { params: { messageId }, body: { emoji }, look: afterSiteCheck(http, isGone) };
  return outcomeOf('removing reaction', () => call(http, endpoints.toggleReaction, asked));
}
