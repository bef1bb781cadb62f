import { call } from '../../http/endpoint';
import type { HttpClient } from '../../http/http-client';
import type { Conversation, Employee } from '../conversation';
import { customerEndpoints as endpoints } from './conversation-endpoints';
import { loggingFailure } from './logging-failure';

/** The people to whom a customer chat can be assigned. */
export async function readExternalManagerUsers(http: HttpClient): Promise<Employee[]> {
  return (await call(http, endpoints.managerUsers)).data;
}

/** An empty list removes all assigned people. Returns null if the request fails. */
export function updateConversationManagers(
  http: HttpClient,
  conversationId: string,
  userIds: readonly string[],
  changedFrom?: readonly string[],
): Promise<Conversation | null> {
  return loggingFailure('Error updating conversation managers:', null, async () => {
    const body = { user_ids: [...userIds], ...(changedFrom && { changed_from: [...changedFrom] }) };
    return (await call(http, endpoints.updateManagers, { params: { conversationId }, body })).data;
  });
}

/** Lets the site read the customer's name and picture from the platform again. */
export const refreshCustomerProfile = async (
  http: HttpClient,
  conversationId: string,
): Promise<Conversation> => (await call(http, endpoints.refreshProfile, { params: { conversationId } })).data;
