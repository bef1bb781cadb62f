import { useQueryClient } from '@tanstack/react-query';
import { commandRowsOf, namedIdsOf } from '@velmora/core/coding/command-rows';
import { useBackgroundCommands } from './use-background-commands';
import { commandRecordsKey, useCommandRecords } from './use-command-records';

/** What 指令 shows: the Command Records of the conversation, combined with the running Background Commands. */
export function useCommandRows(conversationId: string, everySeconds: number | null, enabled: boolean) {
  const cache = useQueryClient();
  const { state, records, total, hasMore, moreFailed, readMore, readAgain } = useCommandRecords(
    conversationId,
    { enabled },
  );
  const live = useBackgroundCommands(conversationId, everySeconds, namedIdsOf(records), enabled);
  const rows = commandRowsOf(records, live);

  return {
    state,
    rows,
    /** The number of records on the site, plus the running commands without a record. */
    count: total + rows.length - records.length,
    hasMore,
    moreFailed,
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
