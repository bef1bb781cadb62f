import { call } from '../../http/endpoint';
import type { HttpClient } from '../../http/http-client';
import { failureOf } from '../../http/request-failures';
import { isFilledText } from '../../text/is-filled-text';
import type { RunAssignment } from './run-assignment';
import { runEndpoints, type NodeOutput } from './run-endpoints';
import type { WholeRunNodeRow, WorkflowRun } from './run-record';

const RETRY_HELD = '已排隊，等這段對話的執行結束後開始。';

export async function startRun(
  http: HttpClient,
  workflowId: string,
  triggerNode: string,
  clientKey: string = crypto.randomUUID(),
  basedOn?: string[],
): Promise<WorkflowRun> {
  const body = { trigger_node: triggerNode, client_key: clientKey, based_on: basedOn };
  return (await call(http, runEndpoints.start, { params: { id: workflowId }, body })).data;
}

/** Runs a single node. Returns when the run has ended or continues in the background. */
export async function runNode(
  http: HttpClient,
  workflowId: string,
  nodeName: string,
  clientKey: string = crypto.randomUUID(),
  basedOn?: string[],
): Promise<WorkflowRun> {
  const body = { node_name: nodeName, client_key: clientKey, based_on: basedOn };
  return (await call(http, runEndpoints.startNode, { params: { id: workflowId }, body })).data;
}

export async function readRun(http: HttpClient, runId: string): Promise<WorkflowRun> {
  return (await call(http, runEndpoints.read, { params: { run: runId } })).data;
}

/** A single pass of a node with its items. */
export async function readRunNode(http: HttpClient, runId: string, rowId: string): Promise<WholeRunNodeRow> {
  return (await call(http, runEndpoints.readNode, { params: { run: runId, row: rowId } })).data;
}

const NEVER_RAN: NodeOutput = { run_id: null, turns: [], lines: [], is_truncated: false, note: '' };

/** The output of a node in the newest run that reached it. The site may respond with 404 if there is none. */
export async function readNodeOutput(
  http: HttpClient,
  workflowId: string,
  nodeName: string,
): Promise<NodeOutput> {
  const given = { params: { id: workflowId }, query: { node_name: nodeName } };
  try {
    return (await call(http, runEndpoints.nodeOutput, given)).data;
  } catch (error) {
    if (failureOf(error)?.status === 404) return NEVER_RAN;
    throw error;
  }
}

export function cancelRun(http: HttpClient, runId: string): Promise<void> {
  return call(http, runEndpoints.cancel, { params: { run: runId } });
}

/** A "held" retry starts automatically later, and `message` tells what it waits for. */
export type RetryAnswer = { kind: 'held'; message: string } | { kind: 'started'; run: WorkflowRun };

export async function retryRun(
  http: HttpClient,
  runId: string,
  clientKey: string = crypto.randomUUID(),
): Promise<RetryAnswer> {
  const given = { params: { run: runId }, body: { client_key: clientKey } };
  const answer = await call(http, runEndpoints.retry, given);
  if ('data' in answer) return { kind: 'started', run: answer.data };
  return { kind: 'held', message: isFilledText(answer.message) ? answer.message : RETRY_HELD };
}

export async function readRunNodeAssignment(
  http: HttpClient,
  runId: string,
  rowId: string,
): Promise<RunAssignment> {
  return (await call(http, runEndpoints.assignment, { params: { run: runId, row: rowId } })).data;
}

/** Whether a read failed because the run was deleted or the person may not see it. */
export function isRunUnreadable(error: unknown): boolean {
  const status = failureOf(error)?.status;
  return status === 403 || status === 404;
}
