import * as v from 'valibot';
import { clientKeyEntry } from '../../http/client-key';
import { endpoint, idAsText, numberAsText, orAbsent, rowsOf } from '../../http/endpoint';
import { ONE_WORKFLOW, WORKFLOW_API } from '../workflow-endpoints';
import { runAssignmentShape } from './run-assignment';
import { wholeRunNodeRowShape, workflowRunShape } from './run-record';

const ONE_RUN = `${WORKFLOW_API}/runs/:run` as const;
const ONE_NODE = `${ONE_RUN}/nodes/:row` as const;
const ONE_FILE = `${WORKFLOW_API}/run-files/:file` as const;

const run = v.object({ data: workflowRunShape });
const fileAddress = v.object({ data: v.object({ url: v.string() }) });

/**
 * One for each run that a person asks for. A run sends real mails: the site answers a request with a key that it knows
 * with the run that it started for it.
 */
/**
 * The saved graphs that the person may have on the screen, by their `graph_version`. If the site holds another one,
 * somebody has saved meanwhile: it refuses with a 409, since nobody should run what they have not seen.
 */
const basedOn = { based_on: orAbsent(v.array(v.string())) };

const nodeOutputShape = v.object({
  /** Null for a node that never ran. */
  run_id: v.nullable(idAsText),
  /** The passes of the node in that run, oldest first, by the ids of their rows. */
  turns: rowsOf(v.object({ id: idAsText })),
  /** The `json` of the items that the newest pass gave out, one list for each output line. */
  lines: v.array(v.array(v.unknown())),
  /** The files of each of these items by File Key, or null for an item without files. */
  files: orAbsent(v.array(v.array(v.unknown()))),
  /** Whether the site kept only the first of these items. */
  is_truncated: v.fallback(v.boolean(), false),
  /** Says why there are no items. */
  note: v.fallback(v.string(), ''),
});

export type NodeOutput = v.InferOutput<typeof nodeOutputShape>;

/** The site runs the saved graph. */
export const runEndpoints = {
  /** Starts a whole run, and returns before it ends. */
  start: endpoint({
    method: 'POST',
    path: `${ONE_WORKFLOW}/runs`,
    body: v.object({ trigger_node: v.string(), ...clientKeyEntry, ...basedOn }),
    whenLost: 'again',
    answer: run,
  }),
  /** Runs one node, and returns when it has ended or works on in the background. */
  startNode: endpoint({
    method: 'POST',
    path: `${ONE_WORKFLOW}/run-node`,
    body: v.object({ node_name: v.string(), ...clientKeyEntry, ...basedOn }),
    whenLost: 'again',
    isLong: true,
    answer: run,
  }),
  /** Newest first. */
  list: endpoint({
    method: 'GET',
    path: `${ONE_WORKFLOW}/runs`,
    query: v.object({ status: orAbsent(v.string()), mode: orAbsent(v.string()), page: numberAsText }),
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
  /** 403 or 404 once the run is gone, or no longer the person's to see. */
  read: endpoint({ method: 'GET', path: ONE_RUN, answer: run }),
  /** One pass of a node, with its items. */
  readNode: endpoint({ method: 'GET', path: ONE_NODE, answer: v.object({ data: wholeRunNodeRowShape }) }),
  /** What a node gave out in the newest run that reached it. */
  nodeOutput: endpoint({
    method: 'GET',
    path: `${ONE_WORKFLOW}/node-output`,
    query: v.object({ node_name: v.string() }),
    answer: v.object({ data: nodeOutputShape }),
  }),
  /** The run ends only after the node that works now. */
  cancel: endpoint({
    method: 'POST',
    path: `${ONE_RUN}/cancel`,
    whenLost: 'again',
    does: 'set',
    answer: 'none',
  }),
  /** Makes a new run that goes on from the node that failed. It may have to wait for its turn. */
  retry: endpoint({
    method: 'POST',
    path: `${ONE_RUN}/retry`,
    body: v.object(clientKeyEntry),
    whenLost: 'again',
    answer: v.union([v.object({ held: v.literal(true), message: orAbsent(v.string()) }), run]),
  }),
  /** The test address of a form then takes one submission, for as many seconds as the response says. */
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

  fileDownload: endpoint({ method: 'GET', path: `${ONE_FILE}/download`, answer: fileAddress }),
  /** Only for pictures that a browser can draw. */
  filePreview: endpoint({ method: 'GET', path: `${ONE_FILE}/preview`, answer: fileAddress }),
};
