import { queryOptions } from '@tanstack/react-query';
import type { HttpClient } from '@velmora/core/http/http-client';
import { readNodeOutput, readRunNode } from '@velmora/core/workflow/run/run-requests';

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
