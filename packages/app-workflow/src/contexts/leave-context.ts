import type { EditorStore } from '@velmora/hooks/workflow/editor-store';
import type { NodeSettingsStore } from '@velmora/hooks/workflow/node-form/node-settings-store';
import { createContext } from 'react';
import { useWithinApp } from './use-within-app';

export interface WorkflowLeave {
  editor: EditorStore;
  settings: NodeSettingsStore;
  /**
   * Asks the person if leaving for this address would lose unsaved work. Returns true at once if no question is needed,
   * so that the address changes during the press.
   */
  askBeforeMove(to: string): true | Promise<boolean>;
}

export const WorkflowLeaveContext = createContext<WorkflowLeave | null>(null);

export const useWorkflowLeave = (): WorkflowLeave => useWithinApp(WorkflowLeaveContext);
