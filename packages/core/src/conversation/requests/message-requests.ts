import { call } from '../../http/endpoint';
import type { HttpClient } from '../../http/http-client';
import { outcomeOf, type RequestOutcome } from '../../http/request-outcome';
import type { MentionTarget, Message } from '../message';
import { messageEndpoints as endpoints } from './message-endpoints';

export interface ChatMessageFields {
  content: string;
  /** Also for a message of pictures or files alone. */
  type?: 'text';
  /** A new UUID for each message. The site saves a repeated one only once. */
  clientId: string;
  mentions?: readonly MentionTarget[];
  assetIds?: readonly string[];
}

/** The fields of the multipart form that a message or a thread reply is sent with, in their order. */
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

/** A send names each mention by its kind and id alone. The site adds the name. */
export function mentionTargetsOf(mentions: readonly MentionTarget[]): MentionTarget[] {
  return mentions.map(({ kind, id }) => ({ kind, id }));
}

/** Rejects without logging: the caller takes its optimistic message down and tells the person. */
export async function sendConversationMessage(
  http: HttpClient,
  conversationId: string,
  fields: ChatMessageFields,
): Promise<Message> {
  return (await call(http, endpoints.send, { params: { conversationId }, form: chatMessageForm(fields) }))
    .data;
}

/** Rejects without logging, as above. A thread reply names no mentions. */
export async function sendThreadReply(
  http: HttpClient,
  messageId: string,
  { content, clientId, assetIds }: Pick<ChatMessageFields, 'content' | 'clientId' | 'assetIds'>,
): Promise<Message> {
  const form = chatMessageForm({ content, clientId, assetIds });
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

/** It says what is wanted, so a request that comes twice does no harm. */
export function toggleReaction(
  http: HttpClient,
  messageId: string,
  emoji: string,
  reacted: boolean,
): Promise<RequestOutcome<void>> {
  const asked = { params: { messageId }, body: { emoji, reacted } };
  return outcomeOf('toggling reaction', () => call(http, endpoints.toggleReaction, asked));
}
