import type { GraphNode } from '@velmora/core/workflow/graph/workflow-graph';
import type { GraphStore } from '@velmora/hooks/workflow/graph/graph-store';
import { useGraph } from '@velmora/hooks/workflow/graph/use-graph';
import type { NodeSettingsStore } from '@velmora/hooks/workflow/node-form/node-settings-store';
import { useStore } from 'zustand';
import { useEditorStore } from '../../contexts/editor-context';
import { FieldDragContext } from '../field-drag-context';
import { HalfTypedBoxesContext } from '../fields/box/half-typed';
import { OpenWorkflowKeyContext } from '../open-workflow-key';
import { NodeSettingsWindow } from './node-settings-window';
import { useNodeWindow } from './use-node-window';

/** Shows the window of a node while one is open. It keeps the state that must survive the window. */
export function NodeSettingsModal({ settings }: { settings: NodeSettingsStore }) {
  const editor = useEditorStore();
  const workflow = useStore(editor, (state) => state.workflow);
  const node = useOpenNode(settings, editor.getState().graph);
  const parts = useNodeWindow(settings);
  if (!node || !workflow) return null;
  return (
    <OpenWorkflowKeyContext value={workflow.id}>
      <FieldDragContext value={parts.drag}>
        <HalfTypedBoxesContext value={settings.getState().setHalfTyped}>
          <NodeSettingsWindow parts={parts} workflow={workflow} node={node} />
        </HalfTypedBoxesContext>
      </FieldDragContext>
    </OpenWorkflowKeyContext>
  );
}

/** Returns the node whose window is open. Typing in the window does not change it. */
function useOpenNode(settings: NodeSettingsStore, graph: GraphStore): GraphNode | null {
  const openName = useStore(settings, (state) => state.openName);
  return useGraph(graph, (state) => state.graph.nodes.find(({ name }) => name === openName) ?? null);
}
