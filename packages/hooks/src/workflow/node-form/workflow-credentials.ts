import { queryOptions, useQuery } from '@tanstack/react-query';
import type { HttpClient } from '@velmora/core/http/http-client';
import { readOf, type Read } from '@velmora/core/async/read';
import type { WorkflowCredential } from '@velmora/core/workflow/node-form/node-form-endpoints';
import {
  readNewWorkflowCredentials,
  readWorkflowCredentials,
} from '@velmora/core/workflow/node-form/node-form-requests';
import { useHttpClient } from '../../http/http-client-context';

/** The credentials that the workflow may use. Without a workflow nothing is asked. */
export function workflowCredentialsQuery(http: HttpClient, workflowId: string | null) {
  return queryOptions({
    queryKey: ['workflow', 'credentials', workflowId],
    queryFn: () => readWorkflowCredentials(http, workflowId!),
    enabled: workflowId !== null,
  });
}

/**
 * Nobody may take a credential for gone because it was not read.
 * A part that mounts reads them again, so the window of a node and a dialog call this hook themselves.
 */
export const useWorkflowCredentials = (workflowId: string | null): Read<readonly WorkflowCredential[]> =>
  readOf(useQuery(workflowCredentialsQuery(useHttpClient(), workflowId)), '讀不到憑證。');

/** The credentials that a new private workflow of the person could use. */
export const newWorkflowCredentialsQuery = (http: HttpClient) =>
  queryOptions({
    queryKey: ['workflow', 'new-workflow-credentials'],
    queryFn: () => readNewWorkflowCredentials(http),
  });
