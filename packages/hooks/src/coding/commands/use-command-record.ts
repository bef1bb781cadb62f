/*
 * Reads one Command Record through a query keyed by conversation and record id, and polls it while
 * the last state read is `running`. Offline the query is disabled, but a record read earlier is
 * still returned.
 */
import { queryOptions, useQuery } from '@tanstack/react-query';
import { readCommandRecord } from '@velmora/core/coding/command-records';
import type { HttpClient } from '@velmora/core/http/http-client';
import { useAiChat, useAiChatStores } from '../../ai-agent/chat/ai-chat-context';
import { COMMAND_RECORDS_READ_SECONDS } from './use-command-records';

/** A Command Record with its output. It is read repeatedly while the command runs. */
export function useCommandRecord(conversationId: string, id: string) {
  const { http } = useAiChatStores().parts;
  const online = useAiChat((state) => state.online);
  const { data, isError, isFetching } = useQuery({
    ...commandRecordQuery(http, conversationId, id),
    enabled: online,
  });
  return { data, isError, needsConnection: !data && !online && !isFetching };
}

const commandRecordQuery = (http: HttpClient, conversationId: string, id: string) =>
  queryOptions({
    queryKey: ['coding', 'command-record', conversationId, id],
    queryFn: () => readCommandRecord(http, conversationId, id),
    // Without data or after the command has ended this is `false`, which stops the polling.
    refetchInterval: ({ state }) => state.data?.state === 'running' && COMMAND_RECORDS_READ_SECONDS * 1000,
  });
