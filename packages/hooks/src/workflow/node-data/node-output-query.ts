import { queryOptions } from '@tanstack/react-query';
import type { HttpClient } from '@velmora/core/http/http-client';
import type { NodeOutput } from '@velmora/core/workflow/run/run-endpoints';
import { readNodeOutput, readRunNode } from '@velmora/core/workflow/run/run-requests';

/** Further back, no pass is looked for that gave something out. */
const MOST_PASSES_BACK = 5;

/** What a node gave out in the newest run that reached it. Without a name nothing is asked. */
export const nodeOutputQuery = (http: HttpClient, workflowId: string, nodeName: string) =>
  queryOptions({
    queryKey: ['workflow', 'node-output', workflowId, nodeName],
    queryFn: () => readNodeOutput(http, workflowId, nodeName),
    enabled: nodeName !== '',
    // Comparing the items with those before would walk through all of them.
    structuralSharing: false,
  });

/** An older pass of that run, which has ended and so stays as it is. */
export const nodeTurnQuery = (http: HttpClient, runId: string | null, rowId: string | null) =>
  queryOptions({
    queryKey: ['workflow', 'node-turn', runId, rowId],
    queryFn: () => readRunNode(http, runId!, rowId!),
    enabled: runId !== null && rowId !== null,
    structuralSharing: false,
    refetchOnMount: false,
  });

/**
 * The newest earlier pass that gave something out by these lines, or null. Asked for only if the newest pass did not: the
 * last pass of a loop hands nothing to the nodes inside it.
 */
export function handedOnQuery(http: HttpClient, output: NodeOutput | undefined, lines: readonly number[]) {
  const { run_id: runId = null, turns = [] } = output ?? {};
  const isEmpty = lines.length > 0 && lines.every((line) => !output?.lines[line]?.length);
  const earlier = isEmpty ? turns.slice(0, -1).slice(-MOST_PASSES_BACK) : [];
  return queryOptions({
    queryKey: ['workflow', 'handed-on', runId, turns.at(-1)?.id, lines],
    async queryFn() {
      for (const { id } of earlier.toReversed()) {
        const row = await readRunNode(http, runId!, id);
        if (row.output_items.some(({ line }) => lines.includes(line))) return row;
      }
      return null;
    },
    enabled: runId !== null && earlier.length > 0,
    structuralSharing: false,
    refetchOnMount: false,
  });
}
