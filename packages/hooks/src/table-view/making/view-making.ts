import type { CustomTable } from '@velmora/core/custom-table/table/custom-table';
import { atPress } from '@velmora/core/web/press/at-press';
import { createStore, type StoreApi } from 'zustand/vanilla';
import type { ViewMakeFlow } from './view-make-flow';

/** Which dialog of 新增看板, 新增行事曆 or 新增資料集 is open. */
export type ViewMakingStep =
  | { kind: 'none' | 'source-choice' | 'new-table' | 'template-start' }
  /** The settings of a new view of this table. */
  | { kind: 'unsaved'; table: CustomTable };

export interface ViewMaking {
  step: ViewMakingStep;
  /** Opens the dialog when the tables have been read. */
  openSourceChoice(): Promise<void>;
  chooseNewTable(): void;
  chooseTable(table: CustomTable): void;
  chooseTemplate(): void;
  close(): void;
}

export type ViewMakingStore = StoreApi<ViewMaking>;

export function createViewMaking({ tablesReady }: Pick<ViewMakeFlow, 'tablesReady'>): ViewMakingStore {
  return createStore<ViewMaking>((set) => {
    const go = (step: ViewMakingStep) => set({ step });
    return {
      step: { kind: 'none' },
      async openSourceChoice() {
        const press = atPress();
        await tablesReady();
        press.ifStillWaiting(() => go({ kind: 'source-choice' }), {
          title: '資料表讀好了',
          label: '繼續新增',
        });
      },
      chooseNewTable: () => go({ kind: 'new-table' }),
      chooseTable: (table) => go({ kind: 'unsaved', table }),
      chooseTemplate: () => go({ kind: 'template-start' }),
      close: () => go({ kind: 'none' }),
    };
  });
}
