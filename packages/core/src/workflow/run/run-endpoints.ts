import * as v from 'valibot';
import { endpoint, idAsText, numberAsText, lenientOptional, rowsOf } from '../../http/endpoint';
import { ONE_WORKFLOW, WORKFLOW_API } from '../workflow-endpoints';
import { runAssignmentShape } from './run-assignment';
import { wholeRunNodeRowShape, workflowRunShape } from './run-record';

const ONE_RUN = `${WORKFLOW_API}/runs/:run` as const;
const ONE_NODE = `${ONE_RUN}/nodes/:row` as const;
const ONE_FILE = `${WORKFLOW_API}/run-files/:file` as const;

const runShape = v.object({ data: workflowRunShape });
/** Keeps long numbers exactly, because the items of a node can be pinned, and are then saved in the workflow. */
const isExact = true;
const fileAddressShape = v.object({ data: v.object({ url: v.string() }) });

const nodeOutputShape = v.object({
  /** Null if the node has never run. */
  run_id: v.nullable(idAsText),
  /** The passes of the node in that run, the oldest first. The ids are those of their rows. */
  turns: rowsOf(v.object({ id: idAsText })),
  /** The `json` of the items from the last pass, with a list for each output. */
  lines: v.array(v.array(v.unknown())),
  /** The files of each of these items by their key. Null for an item without files. */
  files: lenientOptional(v.array(v.array(v.unknown()))),
  /** Why there are no items. */
  note: v.fallback(v.string(), ''),
});

export type NodeOutput = v.InferOutput<typeof nodeOutputShape>;

/** The site always runs the saved graph. */
export const runEndpoints = {
  /** Starts a run of the whole workflow, and responds before it ends. */
  start: endpoint({
    method: 'POST',
    path: `${ONE_WORKFLOW}/runs`,
    body: v.object({ trigger_node: v.string() }),
    whenLost: 'look',
    answer: runShape,
    isExact,
  }),
  /** Runs a single node, and responds when it has ended or continues in the background. */
  startNode: endpoint({
    method: 'POST',
    path: `${ONE_WORKFLOW}/run-node`,
    body: v.object({ node_name: v.string() }),
    whenLost: 'look',
    isLong: true,
    isFoundAtOnce: true,
    answer: runShape,
    isExact,
  }),
  /** The newest run comes first. */
  list: endpoint({
    method: 'GET',
    path: `${ONE_WORKFLOW}/runs`,
    query: v.object({
      status: lenientOptional(v.string()),
      mode: lenientOptional(v.string()),
      page: numberAsText,
    }),
    answer: v.object({
      data: rowsOf(workflowRunShape),
      meta: v.fallback(
        v.object({
          current_page: v.fallback(numberAsText, 1),
          last_page: v.fallback(numberAsText, 1),
          total: v.fallback(numberAsText, 0),
        }),
        { current_page: 1, last_page: 1, total: 0 },
      ),
    }),
  }),
  /** Responds with 403 or 404 if the run was deleted or the person may not see it. */
  read: endpoint({ method: 'GET', path: ONE_RUN, answer: runShape, isExact }),
  /** A single pass of a node with its items. */
  readNode: endpoint({
    method: 'GET',
    path: ONE_NODE,
    answer: v.object({ data: wholeRunNodeRowShape }),
    isExact,
  }),
  /** The output of a node in the newest run that reached it. */
  nodeOutput: endpoint({
    method: 'GET',
    path: `${ONE_WORKFLOW}/node-output`,
    query: v.object({ node_name: v.string() }),
    answer: v.object({ data: nodeOutputShape }),
    isExact,
  }),
  /** The run stops after the current node has ended. */
  cancel: endpoint({
    method: 'POST',
    path: `${ONE_RUN}/cancel`,
    whenLost: 'again',
    does: 'set',
    answer: 'none',
  }),
  /** Starts a new run that continues from the failed node. It may have to wait for its turn. */
  retry: endpoint({
    method: 'POST',
    path: `${ONE_RUN}/retry`,
    whenLost: 'look',
    answer: v.union([v.object({ held: v.literal(true), message: lenientOptional(v.string()) }), runShape]),
    isExact,
  }),
  /** Makes the test address of a form accept one submission. The response tells for how many seconds. */
  listenToForm: endpoint({
    method: 'POST',
    path: `${WORKFLOW_API}/forms/:form/listen`,
    whenLost: 'again',
    does: 'set',
    answer: v.object({ data: v.object({ seconds: v.number() }) }),
  }),
  assignment: endpoint({
    method: 'GET',
    path: `${ONE_NODE}/assignment`,
    answer: v.object({ data: runAssignmentShape }),
  }),

  fileDownload: endpoint({ method: 'GET', path: `${ONE_FILE}/download`, answer: fileAddressShape }),
  /** Only available for pictures that a browser can show. */
  filePreview: endpoint({ method: 'GET', path: `${ONE_FILE}/preview`, answer: fileAddressShape }),
};
