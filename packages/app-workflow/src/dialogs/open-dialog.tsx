/*
 * Renders the one workflow dialog that the dialogs store names. OpenDialog looks the name up in
 * DIALOGS, and each entry there reads the open workflow from the editor store itself, so no props
 * pass between them. Without a workflow, an entry renders nothing. Version history, export and
 * import are split into an outer component that checks for the workflow and an inner one whose
 * hooks need it. Closing goes through a closer made for the dialog's name, and results go back
 * through the editor store, the run context or the dialogs context.
 */
import { earlyIds } from '@velmora/core/http/early-ids';
import { PermissionWindow } from '@velmora/app-shared/permission/permission-window';
import {
  WORKFLOW_MOVE_NONE,
  WORKFLOW_MOVE_SECTIONS,
  WORKFLOW_PERMISSION_EMPTY_NOTE,
  WORKFLOW_PLACE_NOTE,
  workflowMoveListLine,
} from '@velmora/core/workflow/workflow-permission-words';
import type { WorkflowRecord } from '@velmora/core/workflow/workflow-record';
import { useGraph } from '@velmora/hooks/workflow/graph/use-graph';
import { hasUnsavedWork } from '@velmora/hooks/workflow/node-form/node-settings-store';
import { importIntoOpen } from '@velmora/hooks/workflow/transfer/import-workflow';
import { useTransferReads } from '@velmora/hooks/workflow/transfer/use-transfer-reads';
import type { WorkflowDialogName } from '@velmora/hooks/workflow/workflow-dialogs-store';
import { type ReactNode, useEffect } from 'react';
import { useStore } from 'zustand';
import { useWorkflowDialogs, useCloser } from '../contexts/dialogs-context';
import { useEditorStore } from '../contexts/editor-context';
import { useWorkflowLeave } from '../contexts/leave-context';
import { useWorkflowRun } from '../contexts/run-context';
import { leaveOldGraph } from '../frame/leave-old-graph';
import { VersionListDialog } from '../history/version-list-dialog';
import { useWorkflowActions } from '../actions/use-workflow-actions';
import { WorkflowSettingsDialog } from '../settings/workflow-settings-dialog';
import { ExportDialog } from '../transfer/export-dialog';
import { ImportDialog } from '../transfer/import-dialog';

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
  // A falsy name is returned as it is, and a name without an entry gives undefined. React renders
  // nothing in either case, so the store may name a dialog that has no element here.
  return name && DIALOGS[name];
}

export function WorkflowSettings() {
  const editor = useEditorStore();
  const workflow = useStore(editor, (state) => state.workflow);
  const { openWorkflow } = useWorkflowActions();
  const close = useCloser('workflowSettings');
  // getState reads these actions without subscribing to the store. The effect below runs when the
  // dialog mounts, and again only if refresh becomes a different function.
  const { refresh, applyWorkflow } = editor.getState();
  // Another window may have saved other settings since the workflow was opened.
  useEffect(() => void refresh(), [refresh]);
  // This return must stay below the hooks, because React needs the same hooks in each render, also
  // while the workflow is null.
  if (!workflow) return null;

  return (
    <WorkflowSettingsDialog
      // What was typed stays when the site gives a new workflow its id.
      key={earlyIds.firstId(workflow.id)}
      workflow={workflow}
      canEdit={workflow.may_edit}
      onSaved={applyWorkflow}
      onProjectSaved={() => void refresh()}
      onOpenWorkflow={(id) => void openWorkflow(id).then((hasMoved) => hasMoved && close())}
      onClose={close}
    />
  );
}

export function VersionHistory() {
  const workflow = useStore(useEditorStore(), (state) => state.workflow);
  // The key makes React mount Versions anew when the id changes, so that no dialog state of one
  // workflow carries over to another.
  return workflow && <Versions key={workflow.id} workflow={workflow} />;
}

function Versions({ workflow }: { workflow: WorkflowRecord }) {
  const { editor, settings } = useWorkflowLeave();
  // graph is a store, not the graph itself. useGraph subscribes to it for graphNow, while
  // hasUnsaved reads it together with the node settings only at the moment it is called.
  const { graph, refresh } = editor.getState();
  const { viewVersion, restored } = useWorkflowDialogs();
  const close = useCloser('versions');

  return (
    <VersionListDialog
      workflowId={workflow.id}
      graphNow={useGraph(graph, (state) => state.graph)}
      basicsNow={workflow}
      canEdit={workflow.may_edit}
      hasUnsaved={() => hasUnsavedWork(graph, settings)}
      // This waits for running saves, because a late one would undo the restore.
      beforeRestore={refresh}
      onView={(record) => {
        viewVersion(record);
        close();
      }}
      onRestored={() => restored(workflow.id)}
      onClose={close}
    />
  );
}

export function ExportWorkflow() {
  const workflow = useStore(useEditorStore(), (state) => state.workflow);
  return workflow && <Export workflow={workflow} />;
}

function Export({ workflow: { id, name } }: { workflow: WorkflowRecord }) {
  const editor = useEditorStore();
  const graph = useGraph(editor.getState().graph, (state) => state.graph);
  const reads = useTransferReads(editor, id);
  // useCloser is a hook although it stands in the JSX. That works because no return comes before
  // it, so it runs in each render.
  return <ExportDialog graph={graph} reads={reads} workflowName={name} onClose={useCloser('export')} />;
}

export function ImportWorkflow() {
  const workflow = useStore(useEditorStore(), (state) => state.workflow);
  return workflow && <Import workflow={workflow} />;
}

function Import({ workflow }: { workflow: WorkflowRecord }) {
  const editor = useEditorStore();
  const { id, may_edit: mayEdit } = workflow;
  const { graph, tellRefusal } = editor.getState();
  // The dialog gets the workflow's own graph, even while the canvas shows that of a past run or a
  // saved version.
  const openGraph = useGraph(graph, (state) => state.graph);
  // While another workflow is being read, nothing can be imported into this one, because it is about to be
  // replaced.
  const loading = useStore(editor, (state) => state.loading);
  const run = useWorkflowRun();
  const { importAsNewWorkflow } = useWorkflowActions();
  const close = useCloser('import');

  return (
    <ImportDialog
      reads={useTransferReads(editor, id, true)}
      canEdit={mayEdit && !loading}
      openGraph={openGraph}
      onImportIntoOpen={(imported) => {
        // While a past run or version is viewed, the canvas shows its graph and not the workflow's
        // own. Leaving it first brings the own graph back, so that the imported nodes appear on
        // the canvas the user sees.
        leaveOldGraph(run);
        importIntoOpen(graph, imported);
      }}
      onImportAsNew={importAsNewWorkflow}
      onMissedFailure={(line) => tellRefusal(workflow, line)}
      onClose={close}
    />
  );
}

export function WorkflowPermissions() {
  const workflow = useStore(useEditorStore(), (state) => state.workflow);
  const { permissionsSaved } = useWorkflowDialogs();
  const close = useCloser('permissions');
  // The permission window works with the address in permissions, so a workflow without one gets no
  // window. The hooks come before this return for the sake of a stable hook order.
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
