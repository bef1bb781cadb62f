import {
  edgeRunStateOf,
  nodeRunStateOf,
  type EdgeRunState,
  type NodeRunState,
} from '@velmora/core/workflow/graph/node-run-state';
import { isUsableId } from '@velmora/core/workflow/graph/node-ids';
import type { GraphNode, WorkflowGraph } from '@velmora/core/workflow/graph/workflow-graph';
import type { RunState, RunStateStore } from '@velmora/hooks/workflow/run/run-state';
import { useRunState } from '@velmora/hooks/workflow/run/use-watched-run';
import { useMemo } from 'react';

type CanvasNode = Pick<GraphNode, 'id' | 'name'>;

/**
 * How a node did in the watched run. Null when the run has not reached it. It stays the same object while only other
 * nodes go on.
 */
export function useNodeRunState(store: RunStateStore, node: CanvasNode): NodeRunState | null {
  const rows = useRunState(store, (state) => rowsOf(state, node));
  return useMemo(() => nodeRunStateOf(rows), [rows]);
}

/** How the run went along the line between two nodes. */
export function useEdgeRunState(
  store: RunStateStore,
  from: CanvasNode,
  to: CanvasNode,
): EdgeRunState | undefined {
  return useRunState(store, (state) =>
    edgeRunStateOf(nodeRunStateOf(rowsOf(state, from)), nodeRunStateOf(rowsOf(state, to))),
  );
}

/** The run knows a node by the name that it had when the run began. */
function rowsOf({ run, rowsByNode }: Pick<RunState, 'run' | 'rowsByNode'>, { id, name }: CanvasNode) {
  if (!run?.graph) return rowsByNode.get(name);
  const { byId, withId } = namesIn(run.graph);
  // A new card may have the name of a deleted one, and never ran.
  const nameThen = byId.get(id) ?? (withId.has(name) ? undefined : name);
  return nameThen === undefined ? undefined : rowsByNode.get(nameThen);
}

interface RunNames {
  byId: ReadonlyMap<string, string>;
  /** The names of the nodes that a canvas can know by their ids. */
  withId: ReadonlySet<string>;
}

/** Every card asks at each event, so the names of a graph are gathered once. */
const namesByGraph = new WeakMap<WorkflowGraph, RunNames>();

function namesIn(graph: WorkflowGraph): RunNames {
  const held = namesByGraph.get(graph);
  if (held) return held;
  const byId = new Map(graph.nodes.filter(({ id }) => isUsableId(id)).map(({ id, name }) => [id, name]));
  const names = { byId, withId: new Set(byId.values()) };
  namesByGraph.set(graph, names);
  return names;
}
