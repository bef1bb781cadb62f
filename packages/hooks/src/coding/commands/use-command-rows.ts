import { useQueryClient } from '@tanstack/react-query';
import { commandRowsOf, namedIdsOf } from '@velmora/core/coding/command-rows';
import { useBackgroundCommands } from './use-background-commands';
import { commandRecordsKey, useCommandRecords } from './use-command-records';

/** What 指令 draws: the conversation's Command Records, joined with the Background Commands that run now. */
export function useCommandRows(conversationId: string, everySeconds: number | null, enabled: boolean) {
  const cache = useQueryClient();
  const { state, records, total, hasMore, readMore, readAgain } = useCommandRecords(conversationId, {
    enabled,
  });
  const live = useBackgroundCommands(conversationId, everySeconds, namedIdsOf(records), enabled);
  const rows = commandRowsOf(records, live);

  return {
    state,
    rows,
    /** All of the site's records, and the running commands that have none. */
    count: total + rows.length - records.length,
    hasMore,
    readMore,
    readAgain,
    stopBlockedBy: live.stopBlockedBy,
    async stop(id: string) {
      const answer = await live.stop(id);
      if (answer?.ok) void cache.invalidateQueries({ queryKey: commandRecordsKey(conversationId) });
      return answer;
    },
  };
}
