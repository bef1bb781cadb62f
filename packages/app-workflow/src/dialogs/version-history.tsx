/*
 * Shows the saved versions of the open workflow and lets the user view or restore one.
 * VersionHistory waits for a workflow and mounts Versions under its id, so that another workflow
 * starts with fresh dialog state. Versions hands the dialog the present graph and record to
 * compare with.
 */
import type { WorkflowRecord } from '@velmora/core/workflow/workflow-record';
import { useGraph } from '@velmora/hooks/workflow/graph/use-graph';
import { hasUnsavedWork } from '@velmora/hooks/workflow/node-form/node-settings-store';
import { useStore } from 'zustand';
import { useCloser, useWorkflowDialogs } from '../contexts/dialogs-context';
import { useEditorStore } from '../contexts/editor-context';
import { useWorkflowLeave } from '../contexts/leave-context';
import { VersionListDialog } from '../history/version-list-dialog';

export function VersionHistory() {
  const workflow = useStore(useEditorStore(), (state) => state.workflow);
  return workflow && <Versions key={workflow.id} workflow={workflow} />;
}

function Versions({ workflow }: { workflow: WorkflowRecord }) {
  const { editor, settings } = useWorkflowLeave();
  // This is the graph's store. Only useGraph below subscribes to it, so the dialog follows edits
  // made while it is open.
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
        // Viewing closes the dialog here, whereas a restore only reports the workflow's id and
        // calls no closer.
        viewVersion(record);
        close();
      }}
      onRestored={() => restored(workflow.id)}
      onClose={close}
    />
  );
}
