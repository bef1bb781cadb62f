import { createStore, type StoreApi } from 'zustand/vanilla';

/** The dialogs of the workflow app. Only one can be open. */
export type WorkflowDialogName = 'workflowSettings' | 'versions' | 'export' | 'import' | 'permissions';

export interface WorkflowDialogs {
  openDialog: WorkflowDialogName | null;
  show(name: WorkflowDialogName): void;
  /** With a name, does nothing if another dialog is open. */
  close(name?: WorkflowDialogName): void;
}

export type WorkflowDialogsStore = StoreApi<WorkflowDialogs>;

export function createWorkflowDialogsStore(): WorkflowDialogsStore {
  return createStore<WorkflowDialogs>((set, get) => ({
    openDialog: null,
    show: (name) => set({ openDialog: name }),
    close(name) {
      if (name === undefined || get().openDialog === name) set({ openDialog: null });
    },
  }));
}
