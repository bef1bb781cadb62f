import { call } from '../../http/endpoint';
import type { HttpClient } from '../../http/http-client';
import { runEndpoints } from './run-endpoints';
import type { WorkflowRun } from './run-record';
import { isRunGoing } from './run-status';

export interface RunListFilters {
  status: string | null;
  mode: string | null;
  /** Counted from 1. */
  page: number;
}

export const NO_FILTERS: RunListFilters = { status: null, mode: null, page: 1 };

export interface RunListPage {
  /** The newest run comes first. */
  runs: readonly WorkflowRun[];
  currentPage: number;
  lastPage: number;
  /** The number of runs that match the filters. */
  total: number;
}

export async function readRunList(
  http: HttpClient,
  workflowId: string,
  { status, mode, page }: RunListFilters,
): Promise<RunListPage> {
  const query = { status: status ?? undefined, mode: mode ?? undefined, page };
  const { data, meta } = await call(http, runEndpoints.list, { params: { id: workflowId }, query });
  return { runs: data, currentPage: meta.current_page, lastPage: meta.last_page, total: meta.total };
}

/** Adds or updates a run in a page of the list, at the position at which the site would list it. */
export function rememberRun(
  runs: readonly WorkflowRun[],
  fresh: WorkflowRun,
  { status, mode, page }: RunListFilters,
): readonly WorkflowRun[] {
  const listed = runs.find(({ id }) => id === fresh.id);
  // The page may be newer than this run, and already show that it has ended.
  if (listed && !isRunGoing(listed) && isRunGoing(fresh)) return runs;

  if ((status !== null && fresh.status !== status) || (mode !== null && fresh.mode !== mode))
    return listed ? runs.filter((run) => run !== listed) : runs;
  if (listed) return runs.map((run) => (run === listed ? fresh : run));

  const at = runs.findIndex((run) => Date.parse(run.created_at) <= Date.parse(fresh.created_at));
  // If the run is older than all on the page, it belongs to a later page.
  if (page !== 1 || (at === -1 && runs.length > 0)) return runs;
  return runs.toSpliced(Math.max(at, 0), 0, fresh);
}

/** The last page that was read. It stays visible if reading it again fails. */
export type KeptRunListPage = { workflowId: string; page: RunListPage } | null;

/** `page` is the result of the current read, if there is one. Returns the page to show and the one to keep. */
export function shownRunListPage(
  kept: KeptRunListPage,
  workflowId: string,
  page: RunListPage | undefined,
): { shown: RunListPage | undefined; kept: KeptRunListPage } {
  if (page) return { shown: page, kept: kept?.page === page ? kept : { workflowId, page } };
  return kept?.workflowId === workflowId ? { shown: kept.page, kept } : { shown: undefined, kept: null };
}
