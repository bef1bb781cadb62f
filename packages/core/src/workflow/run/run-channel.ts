import * as v from 'valibot';
import { idAsText, rowsOf } from '../../http/endpoint';
import { runItemShape, runNodeRowShape } from './run-record';

/** The private channel on which everybody who may see a run follows it. */
export const channelOf = (runId: string): string => `workflow-run.${runId}`;

/** Its events, as a window listens for them. */
export const RUN_EVENTS = {
  started: '.run.started',
  /** A pass of a node began. Its body is the row. */
  nodeStarted: '.run.node.started',
  /** A pass ended or parked the run. Its body is the row. */
  node: '.run.node',
  nodeItems: '.run.node.items',
  finished: '.run.finished',
} as const;

/** The bodies of the events. Each names its run, since a late event may belong to an earlier one. */
export const runEventShapes = {
  started: v.object({ run_id: idAsText }),
  node: runNodeRowShape,
  /** The items that a pass gave out. `node_id` is the id of its row. */
  nodeItems: v.object({ run_id: idAsText, node_id: idAsText, items: rowsOf(runItemShape) }),
  finished: v.object({
    run_id: idAsText,
    status: v.string(),
    error: v.fallback(v.nullable(v.string()), null),
  }),
};

export type RunItemsEvent = v.InferInput<typeof runEventShapes.nodeItems>;
export type RunFinishedEvent = v.InferOutput<typeof runEventShapes.finished>;
