import type { WorkflowGraph } from '../graph/workflow-graph';

export interface LoadedGraph {
  graph: WorkflowGraph;
  /** The workflow to which the graph belongs. */
  loadedFor: string | null;
}

/**
 * Whether the canvas moves its view so that a graph that came in whole is seen. While the same workflow stays open, the
 * person keeps the view, unless there was nothing to see.
 */
export const fitsOnLoad = (before: LoadedGraph, now: LoadedGraph): boolean =>
  now.graph.nodes.length > 0 && (now.loadedFor !== before.loadedFor || before.graph.nodes.length === 0);
