import { useQuery } from '@tanstack/react-query';
import {
  shownRunListPage,
  type KeptRunListPage,
  type RunListFilters,
  type RunListPage,
} from '@velmora/core/workflow/run/run-list';
import { useState } from 'react';
import { useStore } from 'zustand';
import { useHttpClient } from '../../http/http-client-context';
import { runListQuery } from './run-list-query';
import { filtersFor, type RunListStore } from './run-list-store';

export interface RunList {
  /** The page that is shown. If the last read failed, it is the previous one. */
  shown: RunListPage | undefined;
  loading: boolean;
  failed: boolean;
  /** Reads the page again. Until then, the previous one stays visible. */
  reload(): Promise<unknown>;
  filters: RunListFilters;
  setStatus(status: string | null): void;
  setMode(mode: string | null): void;
  goToPage(page: number): void;
}

/** The 「執行紀錄」 of a workflow. `workflowId` is empty if none is open. */
export function useRunList(store: RunListStore, workflowId: string): RunList {
  const http = useHttpClient();
  const filters = useStore(store, (state) => filtersFor(state, workflowId));
  const query = useQuery(runListQuery(http, workflowId, filters));
  const { data: page, isFetching, isPlaceholderData, isError, refetch } = query;

  const [held, setKept] = useState<KeptRunListPage>(null);
  const { shown, kept } = shownRunListPage(held, workflowId, page);
  if (kept !== held) setKept(kept);

  const { setStatus, setMode, goToPage } = store.getState();
  return {
    shown,
    loading: isFetching && (page === undefined || isPlaceholderData),
    failed: isError && !isFetching,
    reload: refetch,
    filters,
    setStatus: (status) => setStatus(workflowId, status),
    setMode: (mode) => setMode(workflowId, mode),
    goToPage: (number) => goToPage(workflowId, number),
  };
}
