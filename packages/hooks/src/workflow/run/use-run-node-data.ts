import { queryOptions, useQuery } from '@tanstack/react-query';
import type { HttpClient } from '@velmora/core/http/http-client';
import { itemsAsOneLine, itemsByLine, type OpenedItems } from '@velmora/core/workflow/run/run-files';
import type { RunNodeRow } from '@velmora/core/workflow/run/run-record';
import { readRunNode } from '@velmora/core/workflow/run/run-requests';
import { RUN_NODE_UNREAD } from '@velmora/core/workflow/run/run-words';
import { useMemo } from 'react';
import { useStore } from 'zustand';
import { useHttpClient } from '../../http/http-client-context';
import { pushedInputOf } from './pushed-items';
import type { RunStateStore } from './run-state';
import { useKeptAnswer } from './use-kept-answer';

/** One pass of a node with its items. It is read again when the pass has a new status. */
export function runNodeDataQuery(http: HttpClient, runId: string | null, row: RunNodeRow | null) {
  const rowId = row?.id ?? null;
  return queryOptions({
    queryKey: ['workflow', 'run-node', runId, rowId, row?.status],
    queryFn: () => readRunNode(http, runId ?? '', rowId ?? ''),
    enabled: runId !== null && row !== null,
    // Comparing the items with those before would walk through all of them.
    structuralSharing: false,
  });
}

export interface RunNodeData {
  /** What the pass took in, as one list. */
  input: OpenedItems;
  /** What it gave out, by output line. */
  output: OpenedItems;
  loading: boolean;
  /** Empty when the last read went well. */
  error: string;
  /** Whether the site kept only the first of the items. */
  truncated: boolean;
}

/** The items of the pass that is open in the run panel. Those that came with the events need no read. */
export function useRunNodeData(
  store: RunStateStore,
  runId: string | null,
  row: RunNodeRow | null,
): RunNodeData {
  const http = useHttpClient();
  const pushedOutput = useStore(store, ({ given }) => (row ? given.get(row.id) : undefined));
  const pushedInput = useStore(store, (state) => (row ? pushedInputOf(state, row) : undefined));
  const query = runNodeDataQuery(http, runId, row);
  const isPushed = pushedInput !== undefined && pushedOutput !== undefined;
  const { data: read, isFetching, isError } = useQuery({ ...query, enabled: query.enabled && !isPushed });
  const data = useKeptAnswer(`${runId} ${row?.id}`, read);

  const inputItems = pushedInput ?? data?.input_items;
  const outputItems = pushedOutput ?? data?.output_items;
  return {
    input: useMemo(() => itemsAsOneLine(inputItems ?? []), [inputItems]),
    output: useMemo(() => itemsByLine(outputItems ?? []), [outputItems]),
    loading: isFetching,
    error: isError && !isPushed ? RUN_NODE_UNREAD : '',
    truncated: row?.is_truncated ?? false,
  };
}
