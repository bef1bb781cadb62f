import * as v from 'valibot';
import { idAsText, lenientOptional, rowsOf } from '../../http/endpoint';
import { isPlainRecord } from '../../value/is-plain-record';
import { workflowGraphShape } from '../workflow-record';
import { RUN_NODE_STATUSES } from './run-node-status';

const textOrNull = v.fallback(v.nullable(v.string()), null);

/** No node type has this many inputs or outputs. The limit prevents a list of enormous length. */
const HIGHEST_INDEX = 99;

/** An input or output item of a node. */
export const runItemShape = v.object({
  /** The value of `$json` in expressions. */
  json: v.unknown(),
  /** The files of the item by their key. Read them with `detailsOf`. */
  binary: lenientOptional(v.custom<Readonly<Record<string, unknown>>>(isPlainRecord)),
  /** The index of the input or output. */
  line: v.fallback(v.pipe(v.number(), v.integer(), v.minValue(0), v.maxValue(HIGHEST_INDEX)), 0),
});

export type RunItem = v.InferOutput<typeof runItemShape>;

/** One pass of a node in a run. In a loop, a node has several passes. */
export const runNodeRowShape = v.object({
  id: idAsText,
  node_name: v.string(),
  node_type: v.fallback(v.string(), ''),
  /** Sorts the passes of one node. */
  run_index: v.number(),
  /** Sorts all passes of the run. */
  run_order: v.fallback(v.number(), 0),
  status: v.picklist(RUN_NODE_STATUSES),
  /** The number of output items. */
  output_count: v.fallback(v.number(), 0),
  /** Whether the pass was taken over from the failed run, when a run is retried. */
  is_carried_over: v.fallback(v.boolean(), false),
  /** The number of tries. 1 if the first one succeeded or there was no other. */
  try_count: v.fallback(v.number(), 1),
  started_at: textOrNull,
  finished_at: textOrNull,
  error: textOrNull,
  /** Whether the site has stored only the first items. */
  is_truncated: v.fallback(v.boolean(), false),
});

/** A row that was read by itself. Only these have the items, because they may be large. */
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
  /** One of `RUN_STATUSES`, or a value that this build does not know. */
  status: v.string(),
  status_label: v.fallback(v.string(), ''),
  /** How the run was started: one of `RUN_MODES`, or a value that this build does not know. */
  mode: v.fallback(v.string(), ''),
  mode_label: v.fallback(v.string(), ''),
  /** The name of who or what has started it. */
  trigger_label: textOrNull,
  /** The name of the node from which it started. */
  trigger_node: textOrNull,
  created_at: v.string(),
  started_at: textOrNull,
  finished_at: textOrNull,
  /** When a waiting run continues automatically. Null if it waits for an answer or for work in the background. */
  resume_at: textOrNull,
  error: textOrNull,
  /** A warning. A successful run may have one too. */
  warning: textOrNull,
  /** Missing in the list of runs. */
  nodes: lenientOptional(rowsOf(runNodeRowShape)),
  /** The graph that was run. Missing in the list of runs. */
  graph: lenientOptional(workflowGraphShape),
  /** The data with which the run was started. */
  start_data: v.optional(v.unknown()),
  /** The address for continuing a run that waits for an answer. Only sent to people who may run the workflow. */
  resume_address: v.fallback(
    v.nullable(v.object({ kind: v.picklist(['webhook', 'form']), url: v.string() })),
    null,
  ),
});

export type WorkflowRun = v.InferOutput<typeof workflowRunShape>;
