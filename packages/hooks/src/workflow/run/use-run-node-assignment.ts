import { queryOptions, useQuery } from '@tanstack/react-query';
import type { HttpClient } from '@velmora/core/http/http-client';
import {
  assignmentReadFailure,
  showsAssignmentProgress,
  type RunAssignment,
} from '@velmora/core/workflow/run/run-assignment';
import type { RunNodeRow } from '@velmora/core/workflow/run/run-record';
import { readRunNodeAssignment } from '@velmora/core/workflow/run/run-requests';
import { useHttpClient } from '../../http/http-client-context';
import { useLastReadValue } from './use-last-read-value';

/**
 * Read again by itself only when the status of the pass changes. While the agent is working, the status stays the same,
 * so the person must press 「重新整理」.
 */
function runNodeAssignmentQuery(http: HttpClient, runId: string | null, row: RunNodeRow | null) {
  const rowId = row?.id ?? null;
  return queryOptions({
    queryKey: ['workflow', 'run-assignment', runId, rowId, row?.status],
    queryFn: () => readRunNodeAssignment(http, runId ?? '', rowId ?? ''),
    enabled: runId !== null && row !== null && showsAssignmentProgress(row),
  });
}

export interface RunNodeAssignment {
  progress: RunAssignment | null;
  loading: boolean;
  /** Empty if the last read succeeded. */
  error: string;
  refresh(): void;
}

/** The progress of the work that a node has given to an AI agent. */
export function useRunNodeAssignment(runId: string | null, row: RunNodeRow | null): RunNodeAssignment {
  const http = useHttpClient();
  const { data, error, isFetching, refetch } = useQuery(runNodeAssignmentQuery(http, runId, row));
  const progress = useLastReadValue(`${runId} ${row?.id}`, data);
  return {
    progress: progress ?? null,
    loading: isFetching,
    error: error && row ? assignmentReadFailure(error, row) : '',
    refresh: () => void refetch(),
  };
}
