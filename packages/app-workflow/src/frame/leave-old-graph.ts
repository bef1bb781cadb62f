import type { WorkflowRunParts } from '../contexts/run-context';

/** Shows the workflow's own graph on the canvas again. */
export function leaveOldGraph({ flows, oldGraph }: Pick<WorkflowRunParts, 'flows' | 'oldGraph'>): void {
  // Otherwise, a run that is still being read would appear on the canvas.
  flows.forget();
  oldGraph.getState().leave();
}
