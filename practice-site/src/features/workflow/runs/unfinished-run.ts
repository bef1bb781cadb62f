import type { GraphNode, WorkflowGraph } from '@velmora/core/workflow/graph/workflow-graph';
import type { RunMode } from '@velmora/core/workflow/run/run-status';
import type { EngineItem, ItemLists } from './engine-items';
import type { RunCall } from './node-work';
import type { WorkflowRunRow } from './run-rows';

export interface RunOrder {
  workflowId: string;
  /** Null for a run that no person started. */
  personId: string | null;
  graph: WorkflowGraph;
  /** The node with which the run starts, or the only one that it runs. */
  node: GraphNode;
  mode: RunMode;
  /** What the trigger gives out. */
  startItems?: readonly EngineItem[];
  /**
   * The run that this one retries. The results of nodes that succeeded there are used, and these nodes do not run
   * again, except loops.
   */
  retried?: WorkflowRunRow;
  /** How many runs led to this one, each started by the one before. */
  depth?: number;
}

/** A run that has not ended: it is queued, working or waiting. */
export interface UnfinishedRun {
  id: string;
  /** The id of the project, or null for private workflows. Runs with the same value share a limit. */
  place: string | null;
  cancel: AbortController;
  /** Resolves when a queued run may start. */
  begun: Signal;
  /** Resolves when the run ends, or waits for the first time. */
  endedOrWaiting: Signal;
  ended: Signal;
  order: RunOrder;
  /** What each node gave out last. */
  outputs: Map<string, ItemLists>;
  /** What nodes keep between their passes, by their names. */
  memories: Map<string, Map<string, unknown>>;
  turnCount: number;
  /** How much its passes gave out, as JSON. */
  keptCharacters: number;
  /** The working time, without the time in which the run waited. */
  workedMs: number;
  warning: string | null;
  /** The request that a waiting run waits for, and the function that hands it over. */
  awaitedCall: { call: RunCall; answer(value: unknown): void } | null;
}

export interface Turn {
  node: GraphNode;
  /** One list of items for each input. */
  inputs: ItemLists;
  /** The name of the node that gave the items. */
  before: string;
}

interface Signal {
  promise: Promise<void>;
  resolve(): void;
}

export const newUnfinishedRun = (
  id: string,
  place: string | null,
  order: RunOrder,
  outputs: Map<string, ItemLists>,
): UnfinishedRun => ({
  id,
  place,
  cancel: new AbortController(),
  begun: createSignal(),
  endedOrWaiting: createSignal(),
  ended: createSignal(),
  order,
  outputs,
  memories: new Map(),
  turnCount: 0,
  keptCharacters: 0,
  workedMs: 0,
  warning: null,
  awaitedCall: null,
});

function createSignal(): Signal {
  let resolve = () => {};
  const promise = new Promise<void>((done) => (resolve = done));
  return { promise, resolve };
}
