import { earlyIds } from '@velmora/core/http/early-ids';
import { hashKey, queryOptions, useQuery, type QueryClient } from '@tanstack/react-query';
import type { HttpClient } from '@velmora/core/http/http-client';
import type { WorkflowGraph } from '@velmora/core/workflow/graph/workflow-graph';
import type { WorkflowList } from '@velmora/core/workflow/list/workflow-list';
import type { WorkflowRecord } from '@velmora/core/workflow/workflow-record';
import {
  createWorkflow,
  deleteWorkflow,
  duplicateWorkflow,
  readWorkflows,
} from '@velmora/core/workflow/workflow-requests';
import { changeCachedTwice } from '../../http/change-cached';
import { useHttpClient } from '../../http/http-client-context';

const LIST_KEY = ['workflow', 'list'] as const;

/** The workflows in the sidebar. */
export const workflowListQuery = (http: HttpClient) =>
  queryOptions({ queryKey: LIST_KEY, queryFn: () => readWorkflows(http) });

export const useWorkflowList = () => useQuery(workflowListQuery(useHttpClient()));

export const reloadWorkflowList = (queryClient: QueryClient): Promise<void> =>
  queryClient.invalidateQueries({ queryKey: LIST_KEY });

/** Updates the row of a workflow after it was read or written. */
export function putWorkflowInList(queryClient: QueryClient, record: WorkflowRecord): Promise<void> {
  const { id, name, description, is_active } = record;
  return changeRows(queryClient, (rows) =>
    rows.map((row) => (row.id === id ? { ...row, name, description, is_active } : row)),
  );
}

// The next three functions throw if the site refuses. They also read the list again then, because a request whose
// response was lost may have been carried out.

/** Creates a private workflow. Without `graph` it is empty. */
export const createListedWorkflow = (
  http: HttpClient,
  queryClient: QueryClient,
  given: { name: string; graph?: WorkflowGraph },
): Promise<WorkflowRecord> => createWorkflow(http, given).finally(() => void reloadWorkflowList(queryClient));

/** Copies the saved version of the workflow. */
export const duplicateListedWorkflow = (
  http: HttpClient,
  queryClient: QueryClient,
  workflow: WorkflowRecord,
): Promise<WorkflowRecord> =>
  duplicateWorkflow(http, workflow).finally(() => void reloadWorkflowList(queryClient));

export async function deleteListedWorkflow(
  http: HttpClient,
  queryClient: QueryClient,
  id: string,
): Promise<void> {
  await deleteWorkflow(http, id).catch((error: unknown) => {
    void reloadWorkflowList(queryClient);
    throw error;
  });
  // A new workflow may have got its id from the site meanwhile.
  void changeRows(queryClient, (rows) => rows.filter((row) => row.id !== earlyIds.currentId(id)));
}

/** Calls `act` if the workflow is still in the list when that is read next. */
export function ifStillListed(queryClient: QueryClient, id: string, act: () => void): void {
  const hash = hashKey(LIST_KEY);
  const stop = queryClient.getQueryCache().subscribe((event) => {
    if (event.query.queryHash !== hash) return;
    const isRead = event.type === 'updated' && event.action.type === 'success' && !event.action.manual;
    if (isRead || event.type === 'removed') stop();
    if (isRead && queryClient.getQueryData<WorkflowList>(LIST_KEY)?.rows.some((row) => row.id === id)) act();
  });
}

const changeRows = (
  queryClient: QueryClient,
  change: (rows: WorkflowList['rows']) => WorkflowList['rows'],
): Promise<void> =>
  changeCachedTwice<WorkflowList>(queryClient, LIST_KEY, (list) => ({ ...list, rows: change(list.rows) }));
