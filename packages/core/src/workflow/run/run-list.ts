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
  /** Newest first. */
  runs: readonly WorkflowRun[];
  currentPage: number;
  lastPage: number;
  /** How many runs the filters let through. */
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

/** Writes a run into a page of the list as the site would list it now. */
export function rememberRun(
  runs: readonly WorkflowRun[],
  fresh: WorkflowRun,
  { status, mode, page }: RunListFilters,
): readonly WorkflowRun[] {
  const listed = runs.find(({ id }) => id === fresh.id);
  // The page may have been read after the run had ended.
  if (listed && !isRunGoing(listed) && isRunGoing(fresh)) return runs;

  if ((status !== null && fresh.status !== status) || (mode !== null && fresh.mode !== mode))
    return listed ? runs.filter((run) => run !== listed) : runs;
  if (listed) return runs.map((run) => (run === listed ? fresh : run));

  const at = runs.findIndex((run) => Date.parse(run.created_at) <= Date.parse(fresh.created_at));
  // A run that is older than the whole page belongs to a later one.
  if (page !== 1 || (at === -1 && runs.length > 0)) return runs;
  return runs.toSpliced(Math.max(at, 0), 0, fresh);
}

/** The page last read of a workflow, which stays on the screen while a newer read fails. */
export type KeptRunListPage = { workflowId: string; page: RunListPage } | null;

/** `page` is what was read now, if anything. Returns what to draw and what to keep. */
export function shownRunListPage(
  kept: KeptRunListPage,
  workflowId: string,
  page: RunListPage | undefined,
): { shown: RunListPage | undefined; kept: KeptRunListPage } {
  if (page) return { shown: page, kept: kept?.page === page ? kept : { workflowId, page } };
  return kept?.workflowId === workflowId ? { shown: kept.page, kept } : { shown: undefined, kept: null };
}
