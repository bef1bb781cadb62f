import * as v from 'valibot';
import { idAsText, rowsOf } from '../../http/endpoint';
import { runItemShape, runNodeRowShape } from './run-record';

/** The private channel of a run, for everybody who may see it. */
export const channelOf = (runId: string): string => `workflow-run.${runId}`;

/** The names of its events. */
export const RUN_EVENTS = {
  started: '.run.started',
  /** A pass of a node has begun. The data is the row of the pass. */
  nodeStarted: '.run.node.started',
  /** A pass has ended, or the run is waiting. The data is the row of the pass. */
  node: '.run.node',
  nodeItems: '.run.node.items',
  finished: '.run.finished',
} as const;

/** The data of the events. Each contains the id of its run, because a late event may belong to an earlier one. */
export const runEventShapes = {
  started: v.object({ run_id: idAsText }),
  node: v.object({ run_id: idAsText, ...runNodeRowShape.entries }),
  /** The output items of a pass. `node_id` is the id of its row. */
  nodeItems: v.object({ run_id: idAsText, node_id: idAsText, items: rowsOf(runItemShape) }),
  finished: v.object({
    run_id: idAsText,
    status: v.string(),
    error: v.fallback(v.nullable(v.string()), null),
  }),
};

export type RunFinishedEvent = v.InferOutput<typeof runEventShapes.finished>;
