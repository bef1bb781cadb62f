import * as v from 'valibot';
import { idAsText, orAbsent, rowsOf } from '../../http/endpoint';
import { isPlainRecord } from '../../value/is-plain-record';
import { workflowGraphShape } from '../workflow-record';
import { RUN_NODE_STATUSES } from './run-node-status';

const textOrNull = v.fallback(v.nullable(v.string()), null);

/** No node type has as many lines. A greater number would make a list of that length. */
const HIGHEST_LINE = 99;

/** One item that a node took in or gave out. */
export const runItemShape = v.object({
  /** What Expressions read as `$json`. */
  json: v.unknown(),
  /** The files of the item by File Key. Read them with `detailsOf`. */
  binary: orAbsent(v.custom<Readonly<Record<string, unknown>>>(isPlainRecord)),
  /** The line of the node by which it came in or left, counted from 0. */
  line: v.fallback(v.pipe(v.number(), v.integer(), v.minValue(0), v.maxValue(HIGHEST_LINE)), 0),
});

export type RunItem = v.InferOutput<typeof runItemShape>;

/** One pass of a node in a run. In a loop, a node has several. */
export const runNodeRowShape = v.object({
  id: idAsText,
  run_id: idAsText,
  node_name: v.string(),
  node_type: v.fallback(v.string(), ''),
  /** Orders the passes of one node. */
  run_index: v.number(),
  /** Orders all passes of the run. */
  run_order: v.fallback(v.number(), 0),
  status: v.picklist(RUN_NODE_STATUSES),
  /** How many items the pass gave out. */
  output_count: v.fallback(v.number(), 0),
  /** Whether a retry took the pass over from the run that it retries. */
  is_carried_over: v.fallback(v.boolean(), false),
  /** 1 for a pass that worked or failed at the first try. */
  try_count: v.fallback(v.number(), 1),
  started_at: textOrNull,
  finished_at: textOrNull,
  error: textOrNull,
  /** Whether the site kept only the first of the items. */
  is_truncated: v.fallback(v.boolean(), false),
});

/** A row that was read by itself. Only such a row has its items, which may be large. */
export const wholeRunNodeRowShape = v.object({
  ...runNodeRowShape.entries,
  input_items: v.fallback(rowsOf(runItemShape), []),
  output_items: v.fallback(rowsOf(runItemShape), []),
});

export type RunNodeRow = v.InferOutput<typeof runNodeRowShape>;
export type WholeRunNodeRow = v.InferOutput<typeof wholeRunNodeRowShape>;

export const workflowRunShape = v.object({
  id: idAsText,
  workflow_id: idAsText,
  /** One of `RUN_STATUSES`, or a newer one. */
  status: v.string(),
  status_label: v.fallback(v.string(), ''),
  /** How it was started: one of `RUN_MODES`, or a newer one. */
  mode: v.fallback(v.string(), ''),
  mode_label: v.fallback(v.string(), ''),
  /** The key of the start, for the person who pressed. It tells which run a lost response was about. */
  client_key: orAbsent(v.string()),
  /** Who started it. */
  trigger_label: textOrNull,
  /** The name of the node from which it started. */
  trigger_node: textOrNull,
  created_at: v.string(),
  started_at: textOrNull,
  finished_at: textOrNull,
  /** When a waiting run goes on by itself. Null if it waits for an answer or for work in the background. */
  resume_at: textOrNull,
  error: textOrNull,
  /** Something to mind, also after a success. */
  warning: textOrNull,
  /** Missing in a list of runs. */
  nodes: orAbsent(rowsOf(runNodeRowShape)),
  /** The graph that ran. Missing in a list of runs. */
  graph: orAbsent(workflowGraphShape),
  /** What the start handed over. */
  start_data: v.optional(v.unknown()),
  /** The address that wakes a run which waits for an answer. Only for people who may run the workflow. */
  resume_address: v.fallback(
    v.nullable(v.object({ kind: v.picklist(['webhook', 'form']), url: v.string() })),
    null,
  ),
});

export type WorkflowRun = v.InferOutput<typeof workflowRunShape>;
