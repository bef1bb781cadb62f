import { NO_FILTERS, type RunListFilters } from '@velmora/core/workflow/run/run-list';
import { createStore, type StoreApi } from 'zustand/vanilla';

/** The filters of 「執行紀錄」. */
export interface RunListState {
  /** The filters and the workflow for which they were set. Other workflows have no filters. */
  held: { workflowId: string; filters: RunListFilters } | null;
  setStatus(workflowId: string, status: string | null): void;
  setMode(workflowId: string, mode: string | null): void;
  goToPage(workflowId: string, page: number): void;
  /** Must be called when another workflow was opened. */
  forget(): void;
}

export type RunListStore = StoreApi<RunListState>;

export function createRunListStore(): RunListStore {
  return createStore<RunListState>((set, get) => {
    const change = (workflowId: string, changes: Partial<RunListFilters>) =>
      set({ held: { workflowId, filters: { ...filtersFor(get(), workflowId), ...changes } } });
    return {
      held: null,
      setStatus: (workflowId, status) => change(workflowId, { status, page: 1 }),
      setMode: (workflowId, mode) => change(workflowId, { mode, page: 1 }),
      goToPage: (workflowId, page) => change(workflowId, { page: Math.max(1, page) }),
      forget: () => set({ held: null }),
    };
  });
}

export const filtersFor = ({ held }: Pick<RunListState, 'held'>, workflowId: string): RunListFilters =>
  held?.workflowId === workflowId ? held.filters : NO_FILTERS;
