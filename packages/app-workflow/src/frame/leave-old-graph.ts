import type { WorkflowRunParts } from '../contexts/run-context';

/** Puts the workflow's own graph back on the canvas. */
export function leaveOldGraph({ flows, oldGraph }: Pick<WorkflowRunParts, 'flows' | 'oldGraph'>): void {
  // A run that is still being read would come on the canvas otherwise.
  flows.forget();
  oldGraph.getState().leave();
}
