import type { GraphNode } from '@velmora/core/workflow/graph/workflow-graph';
import type { GraphStore } from '@velmora/hooks/workflow/graph/graph-store';
import { ReactFlowProvider } from '@xyflow/react';
import { CanvasPlane } from './canvas-plane';

export interface WorkflowCanvasProps {
  graph: GraphStore;
  canEdit: boolean;
  /** Opens the settings of a node. */
  onOpenNode: (node: GraphNode, isNew?: boolean) => void;
  runPanelOn: boolean;
  onToggleRunPanel: () => void;
}

/**
 * The graph of a workflow as cards and connections. It fills its parent. It needs a new key for each graph store,
 * because undo and the view belong to one of them.
 */
export const WorkflowCanvas = (props: WorkflowCanvasProps) => (
  <ReactFlowProvider>
    <CanvasPlane {...props} />
  </ReactFlowProvider>
);
