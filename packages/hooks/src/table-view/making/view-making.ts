import type { CustomTable } from '@velmora/core/custom-table/table/custom-table';
import { createLatestGate } from '@velmora/core/latest-gate';
import { createStore, type StoreApi } from 'zustand/vanilla';
import type { ViewMakeFlow } from './view-make-flow';

/** Which box of 新增看板, 新增行事曆 or 新增資料集 is open. */
export type ViewMakingStep =
  | { kind: 'none' | 'source-choice' | 'new-table' | 'template-start' }
  /** The settings of a new view on this table. */
  | { kind: 'unsaved'; table: CustomTable };

export interface ViewMaking {
  step: ViewMakingStep;
  /** Waits for the tables to choose from. */
  openSourceChoice(): Promise<void>;
  chooseNewTable(): void;
  chooseTable(table: CustomTable): void;
  chooseTemplate(): void;
  close(): void;
}

export type ViewMakingStore = StoreApi<ViewMaking>;

export function createViewMaking({ tablesReady }: Pick<ViewMakeFlow, 'tablesReady'>): ViewMakingStore {
  const openings = createLatestGate();
  return createStore<ViewMaking>((set, get) => {
    const go = (step: ViewMakingStep) => {
      openings.begin();
      set({ step });
    };
    return {
      step: { kind: 'none' },
      async openSourceChoice() {
        const isNewest = openings.begin();
        await tablesReady();
        if (isNewest() && get().step.kind === 'none') set({ step: { kind: 'source-choice' } });
      },
      chooseNewTable: () => go({ kind: 'new-table' }),
      chooseTable: (table) => go({ kind: 'unsaved', table }),
      chooseTemplate: () => go({ kind: 'template-start' }),
      close: () => go({ kind: 'none' }),
    };
  });
}
