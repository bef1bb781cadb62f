import type { Conversation } from '../../conversation/conversation';
import type { Message } from '../../conversation/message';
import { call } from '../../http/endpoint';
import { lookInList } from '../../http/find-new';
import { markSetter } from '../../conversation/requests/mark-setter';
import type { HttpClient } from '../../http/http-client';
import { isRetryable } from '../../http/is-retryable';
import { logError } from '../../http/log-error';
import { failureOf, isNetworkFailure } from '../../http/request-failures';
import type { ContentSearchPage } from '../conversation/content-search';
import { NEEDS_CONNECTION, type NeedsConnection } from '../needs-connection';
import { type ToolCallDetail, toolCallDetailOf } from '../reply/tool-call';
import { valueOrNull } from '../../http/request-outcome';
import { aiConversationEndpoints as endpoints } from './ai-conversation-endpoints';
import type { PointUsage } from './point-usage-shape';

/** Returns `NEEDS_CONNECTION` if the site cannot respond now, and null if the conversation cannot be opened. */
export async function readAiConversation(
  http: HttpClient,
  conversationId: string,
): Promise<Conversation | NeedsConnection | null> {
  try {
    return (await call(http, endpoints.read, { params: { conversationId } })).data;
  } catch (error) {
    if (failureOf(error)?.status !== 404 && !isNetworkFailure(error))
      logError('Error fetching AI conversation:', error);
    return isRetryable(error) ? NEEDS_CONNECTION : null;
  }
}

export async function markAiConversationRead(http: HttpClient, conversationId: string): Promise<void> {
  await valueOrNull('marking an AI conversation read', () =>
    call(http, endpoints.markRead, { params: { conversationId } }),
  );
}

/** Both functions return `wanted` once the site has stored it, or null on a failure. */
export const toggleAiConversationStar = markSetter('is_starred', endpoints.read, endpoints.toggleStar);
export const toggleAiConversationArchive = markSetter('is_archived', endpoints.read, endpoints.toggleArchive);

/**
 * Returns whether the conversation is public now. Rejects on a failure, so that the share dialog can show the site's
 * message.
 */
export async function saveAiConversationPublic(
  http: HttpClient,
  conversationId: string,
  isPublic: boolean,
): Promise<boolean> {
  const { data } = await call(http, endpoints.saveVisibility, {
    params: { conversationId },
    body: { visibility: isPublic ? 'public' : 'private' },
  });
  return data.visibility === 'public';
}

/**
 * Makes a new conversation out of copies of the messages up to this reply. `readSynced` returns those on this
 * device that continue the same conversation. If the response was lost, the new one is looked for among them.
 */
export async function continueAiConversation(
  http: HttpClient,
  { id: messageId, conversation_id: conversationId }: Pick<Message, 'id' | 'conversation_id'>,
  readSynced: () => Promise<readonly Conversation[]>,
): Promise<Conversation> {
  const look = lookInList(endpoints.continueFrom, {
    read: readSynced,
    isSent: () => true,
    answerOf: async ({ id }) => ({
      conversation: (await call(http, endpoints.read, { params: { conversationId: id } })).data,
    }),
  });
  const params = { conversationId, messageId };
  return (await call(http, endpoints.continueFrom, { params, look })).conversation;
}

export function searchAiConversationContents(
  http: HttpClient,
  { query, archived, page }: { query: string; archived: boolean; page: number },
): Promise<ContentSearchPage | null> {
  return valueOrNull('searching AI conversation contents', async () => {
    const { data, meta } = await call(http, endpoints.searchContents, {
      query: { query, archived: archived ? '1' : '0', page },
    });
    return { hits: data, page: meta.current_page, hasMore: meta.has_more };
  });
}

export async function searchAiConversationMessages(
  http: HttpClient,
  conversationId: string,
  query: string,
): Promise<Message[]> {
  return (await call(http, endpoints.searchMessages, { params: { conversationId }, query: { query } })).data;
}

export function readAiConversationPointUsage(
  http: HttpClient,
  conversationId: string,
): Promise<PointUsage | null> {
  return valueOrNull(
    'fetching AI conversation point usage',
    async () => (await call(http, endpoints.pointUsage, { params: { conversationId } })).data,
  );
}

export function readToolCallDetail(
  http: HttpClient,
  conversationId: string,
  messageId: string,
  position: number,
): Promise<ToolCallDetail | null> {
  const params = { conversationId, messageId, position };
  return valueOrNull('fetching a tool call detail', async () =>
    toolCallDetailOf((await call(http, endpoints.toolCallDetail, { params })).data),
  );
}
