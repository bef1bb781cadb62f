import { call } from '../../http/endpoint';
import type { HttpClient } from '../../http/http-client';
import { valueOrNull } from '../../http/request-outcome';
import { type ScheduledWorkRow, scheduledWorkEndpoints } from './scheduled-work-endpoints';

export function readAiConversationScheduledWork(
  http: HttpClient,
  conversationId: string,
): Promise<ScheduledWorkRow[] | null> {
  return valueOrNull(
    'fetching the Scheduled Work of an AI conversation',
    async () =>
      (await call(http, scheduledWorkEndpoints.ofConversation, { params: { conversationId } })).data,
  );
}

/** Also true without a connection, because there may be work that could not be read. The section then says so. */
export function showsScheduledWork(rows: readonly ScheduledWorkRow[], needsConnection: boolean): boolean {
  return rows.length > 0 || needsConnection;
}
