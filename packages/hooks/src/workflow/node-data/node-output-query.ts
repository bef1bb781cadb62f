import { queryOptions } from '@tanstack/react-query';
import type { HttpClient } from '@velmora/core/http/http-client';
import type { NodeOutput } from '@velmora/core/workflow/run/run-endpoints';
import { readNodeOutput, readRunNode } from '@velmora/core/workflow/run/run-requests';

/** The number of earlier passes that are searched for one with output. */
const MOST_PASSES_BACK = 5;

/** The start of the key of each `nodeOutputQuery`. */
export const NODE_OUTPUTS = ['workflow', 'node-output'] as const;

/** The output of a node in the newest run that has reached it. Without a name, nothing is read. */
export const nodeOutputQuery = (http: HttpClient, workflowId: string, nodeName: string) =>
  queryOptions({
    queryKey: [...NODE_OUTPUTS, workflowId, nodeName],
    queryFn: () => readNodeOutput(http, workflowId, nodeName),
    enabled: nodeName !== '',
    // Comparing the old and new items would take long, because there may be many.
    structuralSharing: false,
  });

/** One pass of a node with its items. Once the pass has ended, it never changes, so it is not read again. */
export const nodeTurnQuery = (http: HttpClient, runId: string | null, rowId: string | null) =>
  queryOptions({
    queryKey: ['workflow', 'node-turn', runId, rowId],
    queryFn: () => readRunNode(http, runId!, rowId!),
    enabled: runId !== null && rowId !== null,
    structuralSharing: false,
    refetchOnMount: ({ state }) => state.data?.status === 'waiting' || state.data?.status === 'running',
  });

/**
 * The newest earlier pass with output in `outputs`, or null. Only read if the newest pass has none, as in a loop, whose
 * last pass gives nothing to the nodes inside it.
 */
export function earlierOutputQuery(
  http: HttpClient,
  output: NodeOutput | undefined,
  outputs: readonly number[],
) {
  const { run_id: runId = null, turns = [] } = output ?? {};
  const isEmpty = outputs.length > 0 && outputs.every((at) => !output?.lines[at]?.length);
  const earlier = isEmpty ? turns.slice(0, -1).slice(-MOST_PASSES_BACK) : [];
  return queryOptions({
    queryKey: ['workflow', 'earlier-output', runId, turns.at(-1)?.id, outputs],
    async queryFn() {
      for (const { id } of earlier.toReversed()) {
        const row = await readRunNode(http, runId!, id);
        if (row.output_items.some(({ line }) => outputs.includes(line))) return row;
      }
      return null;
    },
    enabled: runId !== null && earlier.length > 0,
    structuralSharing: false,
    refetchOnMount: false,
  });
}
