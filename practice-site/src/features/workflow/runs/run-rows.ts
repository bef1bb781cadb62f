import type { WorkflowGraph } from '@velmora/core/workflow/graph/workflow-graph';
import type { RunNodeStatus } from '@velmora/core/workflow/run/run-node-status';
import type { RunItem, RunNodeRow, WorkflowRun } from '@velmora/core/workflow/run/run-record';
import {
  RUN_MODE_LABELS,
  RUN_STATUS_LABELS,
  type RunMode,
  type RunStatus,
} from '@velmora/core/workflow/run/run-status';
import type { Site } from '../../../kit/site';
import type { RunForm } from '../triggers/run-form';
import { RESUME_PATHS } from '../triggers/trigger-addresses';
import { workflowRights } from '../workflow-kind';
import type { ItemOrigin } from './engine-items';
import type { RunCall } from './node-work';

export interface WorkflowRunRow {
  id: string;
  workflowId: string;
  /** Who started it. Null for a run that no person started. */
  personId: string | null;
  status: RunStatus;
  mode: RunMode;
  /** The name of the node from which it started. */
  startNode: string;
  /** The data with which it was started, such as a call of its webhook. Missing if somebody pressed 「執行」. */
  startData?: unknown;
  /** The run that this one retries. */
  retriedId: string | null;
  /** As it was saved when the run started. */
  graph: WorkflowGraph;
  createdAt: string;
  finishedAt: string | null;
  /** When a waiting run goes on by itself. */
  resumeAt: string | null;
  /** The kind of request that a waiting run waits for. */
  awaitedCall?: RunCall | null;
  /** The form that it waits for somebody to fill in. */
  awaitedForm?: RunForm | null;
  error: string | null;
  warning: string | null;
}

/** One execution of a node in a run. A node in a loop has several. */
export interface RunTurnRow {
  id: string;
  runId: string;
  nodeName: string;
  nodeType: string;
  runIndex: number;
  runOrder: number;
  status: RunNodeStatus;
  tryCount: number;
  /** Whether the pass was taken over from the run that this one retries. */
  isCarriedOver: boolean;
  startedAt: string;
  finishedAt: string | null;
  error: string | null;
  inputItems: RunItem[];
  outputItems: RunItem[];
  /** For each output item, the node and the position there of the item from which it was made. */
  outputOrigins?: (ItemOrigin | null)[];
  /** How many items it gave out, of which the site may have kept only the first. */
  outputCount: number;
  /** The conversation in which an AI agent works for the node. */
  conversationId?: string;
}

export function runRecordOf(site: Site, readerId: string, run: WorkflowRunRow): WorkflowRun {
  const { tables, address } = site;
  // Anybody who knows the resume address can make the run go on, so only editors of the workflow get it.
  const call = workflowRights.may(site, readerId, run.workflowId, 'edit') ? run.awaitedCall : null;
  return {
    id: run.id,
    workflow_id: run.workflowId,
    status: run.status,
    status_label: RUN_STATUS_LABELS[run.status],
    mode: run.mode,
    mode_label: RUN_MODE_LABELS[run.mode],
    trigger_label: tables.people.get(run.personId ?? '')?.name ?? null,
    trigger_node: run.startNode,
    created_at: run.createdAt,
    started_at: run.createdAt,
    finished_at: run.finishedAt,
    resume_at: run.resumeAt,
    error: run.error,
    warning: run.warning,
    start_data: run.startData,
    resume_address: call ? { kind: call, url: `${address}${RESUME_PATHS[call]}/${run.id}` } : null,
  };
}

/** The run with its passes and its graph, which a list leaves out. */
export const wholeRunRecordOf = (site: Site, readerId: string, run: WorkflowRunRow): WorkflowRun => ({
  ...runRecordOf(site, readerId, run),
  nodes: site.tables.workflowRunTurns.where({ runId: run.id }).map(turnRecordOf),
  graph: run.graph,
});

export const turnRecordOf = (turn: RunTurnRow): RunNodeRow => ({
  id: turn.id,
  node_name: turn.nodeName,
  node_type: turn.nodeType,
  run_index: turn.runIndex,
  run_order: turn.runOrder,
  status: turn.status,
  output_count: turn.outputCount,
  is_carried_over: turn.isCarriedOver,
  try_count: turn.tryCount,
  started_at: turn.startedAt,
  finished_at: turn.finishedAt,
  error: turn.error,
  is_truncated: turn.outputCount > turn.outputItems.length,
});
