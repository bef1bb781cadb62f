import type { WorkflowGraph } from '../graph/workflow-graph';

export interface LoadedGraph {
  graph: WorkflowGraph;
  /** The id of the workflow to which the graph belongs. */
  loadedFor: string | null;
}

/**
 * Whether the canvas must move to show the whole graph after it was loaded. While the same workflow is open the view is
 * kept, unless the graph was empty before.
 */
export const fitsOnLoad = (before: LoadedGraph, now: LoadedGraph): boolean =>
  now.loadedFor !== before.loadedFor || (before.graph.nodes.length === 0 && now.graph.nodes.length > 0);
