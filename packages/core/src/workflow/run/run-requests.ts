import { call, type Endpoint } from '../../http/endpoint';
import { lookInList } from '../../http/find-new';
import type { HttpClient } from '../../http/http-client';
import { failedInGap, failureOf } from '../../http/request-failures';
import { isFilledText } from '../../text/is-filled-text';
import { holdsValues } from '../../value/holds-values';
import type { RunAssignment } from './run-assignment';
import { runEndpoints, type NodeOutput } from './run-endpoints';
import { NO_FILTERS, readRunList } from './run-list';
import type { WholeRunNodeRow, WorkflowRun } from './run-record';

const RETRY_HELD = '已排隊，等這段對話的執行結束後開始。';

type RunStart = Pick<WorkflowRun, 'workflow_id' | 'mode' | 'trigger_node'>;

/** The `look` of a request that starts a run. */
const lookForRun = (
  http: HttpClient,
  start: Endpoint,
  { workflow_id: workflowId, mode, trigger_node }: RunStart,
) => {
  const look = lookInList(start, {
    read: async () => (await readRunList(http, workflowId, NO_FILTERS)).runs,
    isSent: (run) => holdsValues(run, { mode, trigger_node }),
    answerOf: async ({ id }) => ({ data: await readRun(http, id) }),
  });
  // Without the list, a run whose response is lost cannot be found. That is no reason not to start it.
  const prepare = () =>
    look.prepare!().catch((error: unknown) => {
      if (failedInGap(error)) throw error;
    });
  return Object.assign(() => look(), { prepare });
};

export async function startRun(
  http: HttpClient,
  workflowId: string,
  triggerNode: string,
): Promise<WorkflowRun> {
  const started = { workflow_id: workflowId, mode: 'manual', trigger_node: triggerNode };
  const look = lookForRun(http, runEndpoints.start, started);
  const given = { params: { id: workflowId }, body: { trigger_node: triggerNode }, look };
  return (await call(http, runEndpoints.start, given)).data;
}

/** Runs a single node. Returns when the run has ended or continues in the background. */
export async function runNode(http: HttpClient, workflowId: string, nodeName: string): Promise<WorkflowRun> {
  const started = { workflow_id: workflowId, mode: 'node', trigger_node: nodeName };
  const look = lookForRun(http, runEndpoints.startNode, started);
  const given = { params: { id: workflowId }, body: { node_name: nodeName }, look };
  return (await call(http, runEndpoints.startNode, given)).data;
}

export async function readRun(http: HttpClient, runId: string): Promise<WorkflowRun> {
  return (await call(http, runEndpoints.read, { params: { run: runId } })).data;
}

/** A single pass of a node with its items. */
export async function readRunNode(http: HttpClient, runId: string, rowId: string): Promise<WholeRunNodeRow> {
  return (await call(http, runEndpoints.readNode, { params: { run: runId, row: rowId } })).data;
}

const NEVER_RAN: NodeOutput = { run_id: null, turns: [], lines: [], note: '' };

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

/** The new run has the same mode and begins at the same node as the failed one. */
export async function retryRun(http: HttpClient, failed: RunStart & { id: string }): Promise<RetryAnswer> {
  const look = lookForRun(http, runEndpoints.retry, failed);
  const answer = await call(http, runEndpoints.retry, { params: { run: failed.id }, look });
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
