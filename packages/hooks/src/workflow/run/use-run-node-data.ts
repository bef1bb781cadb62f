import { queryOptions, useQuery } from '@tanstack/react-query';
import type { HttpClient } from '@velmora/core/http/http-client';
import { feedersOf } from '@velmora/core/workflow/graph/graph-parents';
import { itemsAsOneList, itemsByOutput, type OpenedItems } from '@velmora/core/workflow/run/run-files';
import type { RunNodeRow, RunItem } from '@velmora/core/workflow/run/run-record';
import { readRunNode } from '@velmora/core/workflow/run/run-requests';
import { RUN_NODE_UNREAD } from '@velmora/core/workflow/run/run-words';
import { useMemo } from 'react';
import { useStore } from 'zustand';
import { useHttpClient } from '../../http/http-client-context';
import type { RunStateStore, RunState } from './run-state';
import { useLastReadValue } from './use-last-read-value';

/** One pass of a node with its items. Read again when the status of the pass changes. */
function runNodeDataQuery(http: HttpClient, runId: string | null, row: RunNodeRow | null) {
  const rowId = row?.id ?? null;
  return queryOptions({
    queryKey: ['workflow', 'run-node', runId, rowId, row?.status],
    queryFn: () => readRunNode(http, runId ?? '', rowId ?? ''),
    enabled: runId !== null && row !== null,
    // Comparing the old and new items would take long, because there may be many.
    structuralSharing: false,
  });
}

export interface RunNodeData {
  /** The input items, as one list. */
  input: OpenedItems;
  /** The output items, with one list for each output. */
  output: OpenedItems;
  loading: boolean;
  /** Empty if the last read succeeded. */
  error: string;
  /** Whether the site has stored only the first items. */
  truncated: boolean;
}

/** The items of the pass that is open in the run panel. If the events contained them, they are not read. */
export function useRunNodeData(
  store: RunStateStore,
  runId: string | null,
  row: RunNodeRow | null,
): RunNodeData {
  const http = useHttpClient();
  const pushedOutput = useStore(store, ({ pushedItems }) => (row ? pushedItems.get(row.id) : undefined));
  const pushedInput = useStore(store, (state) => (row ? pushedInputOf(state, row) : undefined));
  const query = runNodeDataQuery(http, runId, row);
  const isPushed = pushedInput !== undefined && pushedOutput !== undefined;
  const { data: read, isFetching, isError } = useQuery({ ...query, enabled: query.enabled && !isPushed });
  const data = useLastReadValue(`${runId} ${row?.id}`, read);

  const inputItems = pushedInput ?? data?.input_items;
  const outputItems = pushedOutput ?? data?.output_items;
  return {
    input: useMemo(() => itemsAsOneList(inputItems ?? []), [inputItems]),
    output: useMemo(() => itemsByOutput(outputItems ?? []), [outputItems]),
    loading: isFetching,
    error: isError && !isPushed ? RUN_NODE_UNREAD : '',
    truncated: row?.is_truncated ?? false,
  };
}

/**
 * The input items of a pass, if they are certain from the events: only one node is connected to this one, by one
 * connection, and both have run once. In other cases, they must be read from the site.
 */
export function pushedInputOf(
  { run, rowsByNode, pushedItems }: Pick<RunState, 'run' | 'rowsByNode' | 'pushedItems'>,
  row: RunNodeRow,
): readonly RunItem[] | undefined {
  if (!run?.graph || rowsByNode.get(row.node_name)?.length !== 1) return undefined;
  const [feeder, ...others] = feedersOf(run.graph).get(row.node_name) ?? [];
  const [fed, ...again] = (feeder && rowsByNode.get(feeder.from)) ?? [];
  if (!feeder || !fed || others.length > 0 || again.length > 0) return undefined;
  // If the node before has several outputs, this one got only some of its items.
  const items = pushedItems.get(fed.id);
  return items?.every(({ line }) => line === feeder.fromOutput) ? items : undefined;
}
