import type { RunNodeStatus } from '@velmora/core/workflow/run/run-node-status';
import {
  runNodeRowShape,
  workflowRunShape,
  type RunNodeRow,
  type WorkflowRun,
} from '@velmora/core/workflow/run/run-record';
import * as v from 'valibot';

/** A run of the workflow "w", read as the program reads what the site sends. */
export const workflowRun = (status: string, more: Partial<WorkflowRun> = {}): WorkflowRun =>
  v.parse(workflowRunShape, {
    id: 'r',
    workflow_id: 'w',
    status,
    created_at: '2026-07-15T02:00:00Z',
    ...more,
  });

/** A pass of a node. */
export const runTurn = (
  name: string,
  status: RunNodeStatus,
  { run_index: index = 1, ...more }: Partial<RunNodeRow> = {},
): RunNodeRow =>
  v.parse(runNodeRowShape, {
    id: `${name}-${index}`,
    node_name: name,
    run_index: index,
    status,
    ...more,
  });
