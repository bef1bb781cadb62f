import { call } from '../../http/endpoint';
import type { HttpClient } from '../../http/http-client';
import { outcomeOf, type RequestOutcome } from '../../http/request-outcome';
import type { MentionTarget, Message } from '../message';
import { messageEndpoints as endpoints } from './message-endpoints';

export interface ChatMessageFields {
  content: string;
  /** Also "text" for a message that has only pictures or files. */
  type?: 'text';
  /** A new UUID for each message. If it is sent twice, the site saves it only once. */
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

/** Rejects without logging, because the caller removes its optimistic message and tells the person. */
export async function sendConversationMessage(
  http: HttpClient,
  conversationId: string,
  fields: ChatMessageFields,
): Promise<Message> {
  return (await call(http, endpoints.send, { params: { conversationId }, form: chatMessageForm(fields) }))
    .data;
}

/** Rejects without logging, like `sendConversationMessage`. A thread reply has no mentions. */
export async function sendThreadReply(
  http: HttpClient,
  messageId: string,
  { content, clientId, assetIds }: Pick<ChatMessageFields, 'content' | 'clientId' | 'assetIds'>,
): Promise<Message> {
  const { mentions: _, ...form } = chatMessageForm({ content, clientId, assetIds });
  return (await call(http, endpoints.reply, { params: { messageId }, form })).data;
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
  const asked = { params: { messageId }, body: { emoji }, look: isGone };
  return outcomeOf('removing reaction', () => call(http, endpoints.toggleReaction, asked));
}
