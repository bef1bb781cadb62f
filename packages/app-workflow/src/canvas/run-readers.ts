import {
  connectionRunStateOf,
  nodeRunStateOf,
  type ConnectionRunState,
  type NodeRunState,
} from '@velmora/core/workflow/graph/node-run-state';
import { isUsableId } from '@velmora/core/workflow/graph/node-ids';
import type { GraphNode, WorkflowGraph } from '@velmora/core/workflow/graph/workflow-graph';
import type { RunState, RunStateStore } from '@velmora/hooks/workflow/run/run-state';
import { useRunState } from '@velmora/hooks/workflow/run/use-watched-run';
import { useMemo } from 'react';

type CanvasNode = Pick<GraphNode, 'id' | 'name'>;

/**
 * Returns the state of a node in the displayed run. Null if the run has not reached it. The object stays the same while
 * only other nodes change.
 */
export function useNodeRunState(store: RunStateStore, node: CanvasNode): NodeRunState | null {
  const rows = useRunState(store, (state) => rowsOf(state, node));
  return useMemo(() => nodeRunStateOf(rows), [rows]);
}

/** Returns the state of the connection between two nodes in the displayed run. */
export function useConnectionRunState(
  store: RunStateStore,
  from: CanvasNode,
  to: CanvasNode,
): ConnectionRunState | undefined {
  return useRunState(store, (state) =>
    connectionRunStateOf(nodeRunStateOf(rowsOf(state, from)), nodeRunStateOf(rowsOf(state, to))),
  );
}

/** The run identifies a node by the name that it had when the run started. */
function rowsOf({ run, rowsByNode }: Pick<RunState, 'run' | 'rowsByNode'>, { id, name }: CanvasNode) {
  if (!run?.graph) return rowsByNode.get(name);
  const { byId, withId } = namesIn(run.graph);
  // A new card may have the name of a deleted one, but was not part of the run.
  const nameInRun = byId.get(id) ?? (withId.has(name) ? undefined : name);
  return nameInRun === undefined ? undefined : rowsByNode.get(nameInRun);
}

interface RunNames {
  byId: ReadonlyMap<string, string>;
  /** The names of the nodes that can be identified by their ids. */
  withId: ReadonlySet<string>;
}

/** Every card needs the names at each event, so they are collected only once for each graph. */
const namesByGraph = new WeakMap<WorkflowGraph, RunNames>();

function namesIn(graph: WorkflowGraph): RunNames {
  const held = namesByGraph.get(graph);
  if (held) return held;
  const byId = new Map(graph.nodes.filter(({ id }) => isUsableId(id)).map(({ id, name }) => [id, name]));
  const names = { byId, withId: new Set(byId.values()) };
  namesByGraph.set(graph, names);
  return names;
}
