/*
 * Connects the settings dialog to the editor store: it reads the workflow again on opening, and
 * applies what was saved to the open one.
 */
import { useEffect } from 'react';
import { useStore } from 'zustand';
import { useCloser } from '../contexts/dialogs-context';
import { useEditorStore } from '../contexts/editor-context';
import { useWorkflowMoves } from '../moves/use-workflow-moves';
import { WorkflowSettingsDialog } from '../settings/workflow-settings-dialog';

export function WorkflowSettings() {
  const editor = useEditorStore();
  const workflow = useStore(editor, (state) => state.workflow);
  // openWorkflow returns a promise. The dialog closes only if that resolves to a truthy value, and
  // otherwise stays open on the present workflow.
  const { openWorkflow } = useWorkflowMoves();
  const close = useCloser('workflowSettings');
  const { refresh, applyWorkflow } = editor.getState();
  // Another window may have saved other settings since the workflow was opened.
  useEffect(() => void refresh(), [refresh]);
  // It must follow the hooks, whose order may not change between renders.
  if (!workflow) return null;

  return (
    <WorkflowSettingsDialog
      key={workflow.id}
      workflow={workflow}
      canEdit={workflow.may_edit}
      onSaved={applyWorkflow}
      onProjectSaved={() => void refresh()}
      onOpenWorkflow={(id) => void openWorkflow(id).then((hasMoved) => hasMoved && close())}
      onClose={close}
    />
  );
}
