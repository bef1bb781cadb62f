import { call, type Endpoint } from '../../http/endpoint';
import { lookInList } from '../../http/find-new';
import type { HttpClient } from '../../http/http-client';
import { failureOf } from '../../http/request-failures';
import { isFilledText } from '../../text/is-filled-text';
import { holdsValues } from '../../value/holds-values';
import type { RunAssignment } from './run-assignment';
import { runEndpoints, type NodeOutput } from './run-endpoints';
import { NO_FILTERS, readRunList } from './run-list';
import type { WholeRunNodeRow, WorkflowRun } from './run-record';

const RETRY_HELD = '已排隊，等這段對話的執行結束後開始。';

type RunStart = Pick<WorkflowRun, 'workflow_id' | 'mode' | 'trigger_node'>;

/** The runs whose start got no response, and that were found only when the person pressed the button again. */
const foundByNextPress = new Set<string>();

/** Whether this run was started by an earlier press of the same button, so that the last press has started nothing. */
export const wasStartedBefore = ({ id }: Pick<WorkflowRun, 'id'>): boolean => foundByNextPress.has(id);

/** Starts a run with `send`, and hands it the `look` that finds the run if the response is lost. */
async function startOnce<Answer>(
  http: HttpClient,
  declared: Endpoint,
  { workflow_id: workflowId, mode, trigger_node }: RunStart,
  send: (look: () => Promise<{ data: WorkflowRun } | null>) => Promise<Answer>,
): Promise<Answer> {
  let isOver = false;
  const look = lookInList(declared, {
    read: async () => (await readRunList(http, workflowId, NO_FILTERS)).runs,
    isSent: (run) => holdsValues(run, { mode, trigger_node }),
    async answerOf({ id }) {
      if (isOver) foundByNextPress.add(id);
      return { data: await readRun(http, id) };
    },
    mayDiffer: true,
  });
  return send(look).finally(() => (isOver = true));
}

export async function startRun(
  http: HttpClient,
  workflowId: string,
  triggerNode: string,
): Promise<WorkflowRun> {
  const started = { workflow_id: workflowId, mode: 'manual', trigger_node: triggerNode };
  const given = { params: { id: workflowId }, body: { trigger_node: triggerNode } };
  const send = startOnce(http, runEndpoints.start, started, (look) =>
    call(http, runEndpoints.start, { ...given, look }),
  );
  return (await send).data;
}

/** Runs a single node. Returns when the run has ended or continues in the background. */
export async function runNode(http: HttpClient, workflowId: string, nodeName: string): Promise<WorkflowRun> {
  const started = { workflow_id: workflowId, mode: 'node', trigger_node: nodeName };
  const given = { params: { id: workflowId }, body: { node_name: nodeName } };
  const send = startOnce(http, runEndpoints.startNode, started, (look) =>
    call(http, runEndpoints.startNode, { ...given, look }),
  );
  return (await send).data;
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
  const params = { run: failed.id };
  const answer = await startOnce(http, runEndpoints.retry, failed, (look) =>
    call(http, runEndpoints.retry, { params, look }),
  );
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
