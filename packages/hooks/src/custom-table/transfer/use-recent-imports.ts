import { useQuery } from '@tanstack/react-query';
import { importRunIsBusy } from '@velmora/core/custom-table/transfer/import-run';
import type { ImportRun } from '@velmora/core/custom-table/transfer/transfer-endpoints';
import { readImportRuns } from '@velmora/core/custom-table/transfer/transfer-requests';
import { RUNS_UNREAD } from '@velmora/core/custom-table/transfer/transfer-words';
import { errorMessage } from '@velmora/core/http/failure-lines';
import { useHttpClient } from '../../http/http-client-context';

const READ_AGAIN_MS = 5000;

export interface RecentImports {
  runs: readonly ImportRun[];
  /** The first read is out. */
  loading: boolean;
  /** Empty when the last read went well. */
  error: string;
}

/** The latest imports of a table, which are read again each time the tab is opened and when `refreshKey` moves. */
export function useRecentImports(tableId: string, active: boolean, refreshKey: number): RecentImports {
  const http = useHttpClient();
  const { data, error, isPending } = useQuery({
    queryKey: ['custom-table', 'imports', tableId, refreshKey],
    queryFn: () => readImportRuns(http, tableId),
    enabled: active,
    // Not every page is told when an import ends, so the list is read again while one runs.
    refetchInterval: ({ state }) => (state.data?.some(importRunIsBusy) ? READ_AGAIN_MS : false),
    placeholderData: (runs, query) => (query?.queryKey[2] === tableId ? runs : undefined),
  });
  return { runs: data ?? [], loading: isPending, error: error ? errorMessage(error, RUNS_UNREAD) : '' };
}
