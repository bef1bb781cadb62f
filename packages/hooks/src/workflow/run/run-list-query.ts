import { queryOptions, type QueryClient } from '@tanstack/react-query';
import type { HttpClient } from '@velmora/core/http/http-client';
import {
  readRunList,
  rememberRun,
  type RunListFilters,
  type RunListPage,
} from '@velmora/core/workflow/run/run-list';
import type { WorkflowRun } from '@velmora/core/workflow/run/run-record';
import { changeCachedTwice } from '../../http/change-cached';
import { filtersFor, type RunListStore } from './run-list-store';

const keyOf = (workflowId: string, filters: RunListFilters) =>
  ['workflow', 'runs', workflowId, filters] as const;

/** One page of 「執行紀錄」. If no workflow is open, nothing is read. */
export function runListQuery(http: HttpClient, workflowId: string, filters: RunListFilters) {
  return queryOptions({
    queryKey: keyOf(workflowId, filters),
    queryFn: () => readRunList(http, workflowId, filters),
    enabled: workflowId !== '',
    placeholderData: (page: RunListPage | undefined, query) =>
      query?.queryKey[2] === workflowId ? page : undefined,
  });
}

/** Adds a run to the page that 「執行紀錄」 shows, so that it need not be read again. */
export function rememberInRunList(
  queryClient: QueryClient,
  runList: RunListStore,
  fresh: WorkflowRun,
): Promise<void> {
  const filters = filtersFor(runList.getState(), fresh.workflow_id);
  return changeCachedTwice<RunListPage>(queryClient, keyOf(fresh.workflow_id, filters), (page) => {
    const runs = rememberRun(page.runs, fresh, filters);
    // The site may not tell the number of all runs. It is 0 then.
    const total = page.total && page.total + runs.length - page.runs.length;
    return { ...page, runs, total };
  });
}
