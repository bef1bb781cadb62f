import { call } from '../../http/endpoint';
import type { HttpClient } from '../../http/http-client';
import type { Conversation, Employee } from '../conversation';
import { customerEndpoints as endpoints } from './conversation-endpoints';
import { loggingFailure } from './logging-failure';

/** The people that a customer chat can be assigned to. */
export async function readExternalManagerUsers(http: HttpClient): Promise<Employee[]> {
  return (await call(http, endpoints.managerUsers)).data;
}

/** An empty list leaves the chat unassigned. Returns null when the request fails. */
export function updateConversationManagers(
  http: HttpClient,
  conversationId: string,
  userIds: readonly string[],
): Promise<Conversation | null> {
  return loggingFailure('Error updating conversation managers:', null, async () => {
    const body = { user_ids: [...userIds] };
    return (await call(http, endpoints.updateManagers, { params: { conversationId }, body })).data;
  });
}

/** Has the site ask the platform for the customer's name and picture again. */
export const refreshCustomerProfile = async (
  http: HttpClient,
  conversationId: string,
): Promise<Conversation> => (await call(http, endpoints.refreshProfile, { params: { conversationId } })).data;
