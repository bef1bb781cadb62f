/*
 * Connects the export dialog to the open workflow. The outer component draws nothing while there
 * is none, so the inner one can call its hooks with an id at hand.
 */
import { useGraph } from '@velmora/hooks/workflow/graph/use-graph';
import { useTransferReads } from '@velmora/hooks/workflow/transfer/use-transfer-reads';
import type { WorkflowRecord } from '@velmora/core/workflow/workflow-record';
import { useStore } from 'zustand';
import { useCloser } from '../contexts/dialogs-context';
import { useEditorStore } from '../contexts/editor-context';
import { ExportDialog } from '../transfer/export-dialog';

export function ExportWorkflow() {
  const workflow = useStore(useEditorStore(), (state) => state.workflow);
  return workflow && <Export workflow={workflow} />;
}

function Export({ workflow: { id, name } }: { workflow: WorkflowRecord }) {
  const editor = useEditorStore();
  // `getState` does not subscribe to the editor; the graph is followed through its own store.
  const graph = useGraph(editor.getState().graph, (state) => state.graph);
  const reads = useTransferReads(editor, id);
  return <ExportDialog graph={graph} reads={reads} workflowName={name} onClose={useCloser('export')} />;
}
