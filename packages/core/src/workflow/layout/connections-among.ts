import { connectionsOf, type NodeConnection } from '../graph/graph-connections';
import { endIndexOf } from '../graph/read-graph';
import type { WorkflowGraph } from '../graph/workflow-graph';

/** The connections between nodes that are both arranged. */
export const connectionsAmong = (graph: WorkflowGraph, moving: ReadonlySet<string>): NodeConnection[] =>
  connectionsOf(graph)
    .filter(({ from, end }) => moving.has(from) && moving.has(end.node))
    .map(({ from, fromOutput, end }) => ({
      from,
      fromOutput,
      to: end.node,
      toInput: endIndexOf(end.index) ?? 0,
    }));
