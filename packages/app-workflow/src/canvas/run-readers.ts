import {
  edgeRunStateOf,
  nodeRunStateOf,
  type EdgeRunState,
  type NodeRunState,
} from '@velmora/core/workflow/graph/node-run-state';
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
const rowsOf = ({ run, rowsByNode }: Pick<RunState, 'run' | 'rowsByNode'>, { id, name }: CanvasNode) =>
  rowsByNode.get((run?.graph && namesIn(run.graph).get(id)) ?? name);

/** Every card asks at each event, so the names of a graph are gathered once. */
const namesByGraph = new WeakMap<WorkflowGraph, ReadonlyMap<string, string>>();

function namesIn(graph: WorkflowGraph): ReadonlyMap<string, string> {
  const names = namesByGraph.get(graph) ?? new Map(graph.nodes.map(({ id, name }) => [id, name]));
  namesByGraph.set(graph, names);
  return names;
}
