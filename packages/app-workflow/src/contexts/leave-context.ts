import type { LateMoveParts } from '@velmora/hooks/workflow/list/late-move';
import { createContext } from 'react';
import { useWithinApp } from './use-within-app';

export interface WorkflowLeave extends LateMoveParts {
  /**
   * Asks the person if a move to the address would lose unsaved work. Returns true at once when nothing needs asking,
   * so that such a move happens within its press.
   */
  askBeforeMove(to: string): true | Promise<boolean>;
}

export const WorkflowLeaveContext = createContext<WorkflowLeave | null>(null);

export const useWorkflowLeave = (): WorkflowLeave => useWithinApp(WorkflowLeaveContext);
