/*
 * Connects the import dialog to the open workflow, and draws nothing while there is none. An
 * imported graph either goes into the graph store that is open or becomes a new workflow through
 * the moves. The first way needs the permission to edit and is closed while a workflow loads.
 */
import { useGraph } from '@velmora/hooks/workflow/graph/use-graph';
import { importIntoOpen } from '@velmora/hooks/workflow/transfer/import-moves';
import { useTransferReads } from '@velmora/hooks/workflow/transfer/use-transfer-reads';
import type { WorkflowRecord } from '@velmora/core/workflow/workflow-record';
import { useStore } from 'zustand';
import { useCloser } from '../contexts/dialogs-context';
import { useEditorStore } from '../contexts/editor-context';
import { useWorkflowRun } from '../contexts/run-context';
import { leaveOldGraph } from '../frame/leave-old-graph';
import { useWorkflowMoves } from '../moves/use-workflow-moves';
import { ImportDialog } from '../transfer/import-dialog';

export function ImportWorkflow() {
  const workflow = useStore(useEditorStore(), (state) => state.workflow);
  return workflow && <Import workflow={workflow} />;
}

function Import({ workflow: { id, may_edit: mayEdit } }: { workflow: WorkflowRecord }) {
  const editor = useEditorStore();
  // Read without subscribing to the editor. What has to stay current, the graph and `loading`, is
  // selected separately below.
  const { graph, showError } = editor.getState();
  const openGraph = useGraph(graph, (state) => state.graph);
  // While another workflow is being read, nothing can be imported into this one, because it is about to be
  // replaced.
  const loading = useStore(editor, (state) => state.loading);
  const run = useWorkflowRun();
  const { importAsNewWorkflow } = useWorkflowMoves();
  const close = useCloser('import');

  return (
    <ImportDialog
      reads={useTransferReads(editor, id, true)}
      canEdit={mayEdit && !loading}
      openGraph={openGraph}
      onImportIntoOpen={(imported) => {
        // Comes before the import, so the old graph of the run is left before the open one
        // changes.
        leaveOldGraph(run);
        importIntoOpen(graph, imported);
      }}
      onImportAsNew={importAsNewWorkflow}
      onMissedFailure={showError}
      onClose={close}
    />
  );
}
