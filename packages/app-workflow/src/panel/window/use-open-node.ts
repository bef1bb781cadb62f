import type { GraphNode } from '@velmora/core/workflow/graph/workflow-graph';
import { useGraph } from '@velmora/hooks/workflow/graph/use-graph';
import type { GraphStore } from '@velmora/hooks/workflow/graph/graph-store';
import type { NodeSettingsStore } from '@velmora/hooks/workflow/node-form/node-settings-store';
import { useStore } from 'zustand';

/** Returns the node whose window is open. Typing in the window does not change it. */
export function useOpenNode(settings: NodeSettingsStore, graph: GraphStore): GraphNode | null {
  const openName = useStore(settings, (state) => state.openName);
  return useGraph(graph, (state) => state.graph.nodes.find(({ name }) => name === openName) ?? null);
}
