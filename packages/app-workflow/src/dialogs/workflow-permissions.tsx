/*
 * Opens the shared permission window with the words for workflows. It follows the editor store,
 * and a save is reported to the dialogs context with the workflow's id.
 */
import { PermissionWindow } from '@velmora/app-shared/permission/permission-window';
import {
  WORKFLOW_MOVE_NONE,
  WORKFLOW_MOVE_SECTIONS,
  WORKFLOW_PERMISSION_EMPTY_NOTE,
  WORKFLOW_PLACE_NOTE,
  workflowMoveListLine,
} from '@velmora/core/workflow/workflow-permission-words';
import { useStore } from 'zustand';
import { useCloser, useWorkflowDialogs } from '../contexts/dialogs-context';
import { useEditorStore } from '../contexts/editor-context';

export function WorkflowPermissions() {
  const workflow = useStore(useEditorStore(), (state) => state.workflow);
  const { permissionsSaved } = useWorkflowDialogs();
  const close = useCloser('permissions');
  // permissions is the address that the window works with, so there is nothing to show without it.
  // The hooks stand above, since this return may be taken in one render and not in the next.
  if (!workflow?.permissions) return null;

  const { id, name, permissions } = workflow;
  return (
    <PermissionWindow
      key={id}
      address={permissions}
      title={`「${name}」的權限`}
      testName="workflow-permissions"
      emptyNote={WORKFLOW_PERMISSION_EMPTY_NOTE}
      placeNote={WORKFLOW_PLACE_NOTE}
      move={{ sections: WORKFLOW_MOVE_SECTIONS, none: WORKFLOW_MOVE_NONE, listLine: workflowMoveListLine }}
      onSaved={() => permissionsSaved(id)}
      onClose={close}
    />
  );
}
