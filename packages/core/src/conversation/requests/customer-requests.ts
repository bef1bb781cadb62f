import { mergedList } from '../../form/merged-list';
import { call } from '../../http/endpoint';
import type { HttpClient } from '../../http/http-client';
import { outcomeOf, type RequestOutcome } from '../../http/request-outcome';
import type { Employee } from '../conversation';
import { conversationManagerIds } from '../list/customer-managers';
import { conversationEndpoints, customerEndpoints as endpoints } from './conversation-endpoints';
import type { ChatAnswer } from './conversation-shapes';

/** The people to whom a customer chat can be assigned. */
export async function readExternalManagerUsers(http: HttpClient): Promise<Employee[]> {
  return (await call(http, endpoints.managerUsers)).data;
}

/**
 * Assigns the customer chat to other people. The request replaces the whole list, so the change is made to the newest
 * one, in which others may have changed something.
 */
export function updateConversationManagers(
  http: HttpClient,
  conversationId: string,
  { before, changed }: { before: readonly string[]; changed: readonly string[] },
): Promise<RequestOutcome<ChatAnswer>> {
  return outcomeOf('updating conversation managers', async () => {
    const params = { conversationId };
    const user_ids = async () => {
      const { data } = await call(http, conversationEndpoints.read, { params });
      const isSaid = data.metadata && 'external_managers' in data.metadata;
      return mergedList({ before, changed, newest: isSaid ? conversationManagerIds(data) : before }, String);
    };
    return (await call(http, endpoints.updateManagers, { params, body: { user_ids } })).data;
  });
}

/** Lets the site read the customer's name and picture from the platform again. */
export const refreshCustomerProfile = async (http: HttpClient, conversationId: string): Promise<ChatAnswer> =>
  (await call(http, endpoints.refreshProfile, { params: { conversationId } })).data;
