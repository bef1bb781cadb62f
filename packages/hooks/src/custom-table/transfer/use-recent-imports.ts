import { useQuery } from '@tanstack/react-query';
import { importRunIsBusy } from '@velmora/core/custom-table/transfer/import-run';
import type { ImportRun } from '@velmora/core/custom-table/transfer/transfer-endpoints';
import { readImportRuns } from '@velmora/core/custom-table/transfer/transfer-requests';
import { RUNS_UNREAD } from '@velmora/core/custom-table/transfer/transfer-words';
import { readOf, type Read } from '@velmora/core/async/read';
import { useHttpClient } from '../../http/http-client-context';

const READ_AGAIN_MS = 5000;

/** The latest imports of a table. They are read when the tab is opened and when `refreshKey` changes. */
export function useRecentImports(
  tableId: string,
  active: boolean,
  refreshKey: number,
): Read<readonly ImportRun[]> {
  const http = useHttpClient();
  const imports = useQuery({
    queryKey: ['custom-table', 'imports', tableId, refreshKey],
    queryFn: () => readImportRuns(http, tableId),
    enabled: active,
    // Not all pages are told when an import ends, so the list is read at intervals while one is running.
    refetchInterval: ({ state }) => (state.data?.some(importRunIsBusy) ? READ_AGAIN_MS : false),
    placeholderData: (runs, query) => (query?.queryKey[2] === tableId ? runs : undefined),
  });
  return readOf(imports, RUNS_UNREAD);
}
