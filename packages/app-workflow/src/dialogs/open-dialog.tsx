import type { WorkflowDialogName } from '@velmora/hooks/workflow/workflow-dialogs-store';
import type { ReactNode } from 'react';
import { useStore } from 'zustand';
import { useWorkflowDialogs } from '../contexts/dialogs-context';
import { WorkflowPermissions } from './workflow-permissions';
import { WorkflowSettings } from './workflow-settings';

/** The menu 「更多」 offers only the dialogs that stand here. */
export const DIALOGS: Partial<Record<WorkflowDialogName, ReactNode>> = {
  workflowSettings: <WorkflowSettings />,
  permissions: <WorkflowPermissions />,
};

/** The one dialog of the app that is open. */
export function OpenDialog() {
  const name = useStore(useWorkflowDialogs().store, ({ openDialog }) => openDialog);
  return name && DIALOGS[name];
}
