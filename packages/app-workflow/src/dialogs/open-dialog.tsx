import type { WorkflowDialogName } from '@velmora/hooks/workflow/workflow-dialogs-store';
import type { ReactNode } from 'react';
import { useStore } from 'zustand';
import { useWorkflowDialogs } from '../contexts/dialogs-context';
import { ExportWorkflow } from './export-workflow';
import { ImportWorkflow } from './import-workflow';
import { VersionHistory } from './version-history';
import { WorkflowPermissions } from './workflow-permissions';
import { WorkflowSettings } from './workflow-settings';

/** The menu 「更多」 offers only the dialogs in this list. */
export const DIALOGS: Partial<Record<WorkflowDialogName, ReactNode>> = {
  workflowSettings: <WorkflowSettings />,
  versions: <VersionHistory />,
  export: <ExportWorkflow />,
  import: <ImportWorkflow />,
  permissions: <WorkflowPermissions />,
};

/** Shows the dialog that is open, if any. */
export function OpenDialog() {
  const name = useStore(useWorkflowDialogs().store, ({ openDialog }) => openDialog);
  return name && DIALOGS[name];
}
