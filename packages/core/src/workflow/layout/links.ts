import { endIndexOf } from '../graph/read-graph';
import { wiresOf } from '../graph/wires';
import type { WorkflowGraph } from '../graph/workflow-graph';

/** A connection between two nodes that are both arranged. */
export interface Link {
  from: string;
  to: string;
  outLine: number;
  inLine: number;
}

export const linksIn = (graph: WorkflowGraph, moving: ReadonlySet<string>): Link[] =>
  wiresOf(graph)
    .filter(({ from, end }) => moving.has(from) && moving.has(end.node))
    .map(({ from, fromLine, end }) => ({
      from,
      to: end.node,
      outLine: fromLine,
      inLine: endIndexOf(end.index) ?? 0,
    }));
