/*
 * Holds the current step of creating a view in a store outside React, with functions that replace
 * the step. None of them checks the step before it, so each can be called from any step.
 */
import type { CustomTable } from '@velmora/core/custom-table/table/custom-table';
import { createStore, type StoreApi } from 'zustand/vanilla';

/** Which dialog of 新增看板, 新增行事曆 or 新增資料集 is open. */
export type ViewMakingStep =
  | { kind: 'none' | 'source-choice' | 'new-table' | 'template-start' }
  /** The settings of a new view of this table. */
  | { kind: 'unsaved'; table: CustomTable };

export interface ViewMaking {
  step: ViewMakingStep;
  openSourceChoice(): void;
  chooseNewTable(): void;
  chooseTable(table: CustomTable): void;
  chooseTemplate(): void;
  close(): void;
}

export type ViewMakingStore = StoreApi<ViewMaking>;

export function createViewMaking(): ViewMakingStore {
  return createStore<ViewMaking>((set) => {
    // `set` merges, so the functions stay, while `step` is replaced as a whole: the table of an
    // `unsaved` step does not outlive it.
    const go = (step: ViewMakingStep) => set({ step });
    return {
      step: { kind: 'none' },
      openSourceChoice: () => go({ kind: 'source-choice' }),
      chooseNewTable: () => go({ kind: 'new-table' }),
      chooseTable: (table) => go({ kind: 'unsaved', table }),
      chooseTemplate: () => go({ kind: 'template-start' }),
      close: () => go({ kind: 'none' }),
    };
  });
}
