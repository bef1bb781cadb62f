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

/** Without a connection there may be work that could not be read, so the part is shown and says so. */
export function showsScheduledWork(rows: readonly ScheduledWorkRow[], needsConnection: boolean): boolean {
  return rows.length > 0 || needsConnection;
}
