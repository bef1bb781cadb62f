import type { WholeHistoryRecord } from '@velmora/core/history/history-record';
import type {
  WorkflowDialogName,
  WorkflowDialogsStore,
} from '@velmora/hooks/workflow/workflow-dialogs-store';
import { createContext, useCallback } from 'react';
import { useWithinApp } from './use-within-app';

export interface WorkflowDialogsParts {
  store: WorkflowDialogsStore;
  /** Shows a saved version on the canvas. */
  viewVersion(record: Pick<WholeHistoryRecord, 'id' | 'content'>): void;
  /** Reads the whole workflow again after a version was restored. */
  restored(workflowId: string): void;
  /** Reads the person's permissions again. Unsaved changes on the canvas stay. */
  permissionsSaved(workflowId: string): void;
}

export const WorkflowDialogsContext = createContext<WorkflowDialogsParts | null>(null);

export const useWorkflowDialogs = (): WorkflowDialogsParts => useWithinApp(WorkflowDialogsContext);

/** Returns the function that closes the dialog, unless another one has replaced it. */
export function useCloser(name: WorkflowDialogName): () => void {
  const { store } = useWorkflowDialogs();
  return useCallback(() => store.getState().close(name), [store, name]);
}
