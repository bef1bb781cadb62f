import type { EditorStore } from '@velmora/hooks/workflow/editor-store';
import type { NodeSettingsStore } from '@velmora/hooks/workflow/node-form/node-settings-store';
import { createContext } from 'react';
import { useWithinApp } from './use-within-app';

export interface WorkflowLeave {
  editor: EditorStore;
  settings: NodeSettingsStore;
  /**
   * Asks the person if a move to the address would lose unsaved work. Returns true at once when nothing needs asking,
   * so that such a move happens within its press.
   */
  askBeforeMove(to: string): true | Promise<boolean>;
}

export const WorkflowLeaveContext = createContext<WorkflowLeave | null>(null);

export const useWorkflowLeave = (): WorkflowLeave => useWithinApp(WorkflowLeaveContext);
