import { queryOptions, useQuery } from '@tanstack/react-query';
import type { HttpClient } from '@velmora/core/http/http-client';
import { readOf, type Read } from '@velmora/core/async/read';
import type { WorkflowCredential } from '@velmora/core/workflow/node-form/node-form-endpoints';
import {
  readNewWorkflowCredentials,
  readWorkflowCredentials,
} from '@velmora/core/workflow/node-form/node-form-requests';
import { useHttpClient } from '../../http/http-client-context';

/** The credentials that the workflow may use. If none is open, nothing is read. */
export function workflowCredentialsQuery(http: HttpClient, workflowId: string | null) {
  return queryOptions({
    queryKey: ['workflow', 'credentials', workflowId],
    queryFn: () => readWorkflowCredentials(http, workflowId!),
    enabled: workflowId !== null,
  });
}

/**
 * Returns a `Read`, so that credentials which were not read are not taken for missing. They are read again whenever a
 * component that calls this hook mounts, so nodes and dialogs call it themselves.
 */
export const useWorkflowCredentials = (workflowId: string | null): Read<readonly WorkflowCredential[]> =>
  readOf(useQuery(workflowCredentialsQuery(useHttpClient(), workflowId)), '讀不到憑證。');

/** The credentials that the person could use in a new private workflow. */
export const newWorkflowCredentialsQuery = (http: HttpClient) =>
  queryOptions({
    queryKey: ['workflow', 'new-workflow-credentials'],
    queryFn: () => readNewWorkflowCredentials(http),
  });
