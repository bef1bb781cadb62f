import { isPlainRecord } from '../../value/is-plain-record';
import { isRecord } from '../../value/is-record';
import type { ConnectionEnd, OutputsByType, WorkflowGraph } from './workflow-graph';

/** A connection from an output of one node to an input of another. */
export interface NodeConnection {
  from: string;
  fromOutput: number;
  to: string;
  toInput: number;
  /** The type of the connection. Only graphs from other programs have types other than `MAIN`. */
  type?: string;
}

/** A connection as the graph contains it. */
export interface GraphConnection {
  /** The name of the node from which the connection comes. */
  from: string;
  /** The index of the output. */
  fromOutput: number;
  type: string;
  end: ConnectionEnd;
}

/**
 * All connections in the order of the graph. Invalid ones are skipped, because a graph may have been written by hand.
 * Both ends may refer to missing nodes.
 */
export function connectionsOf({ connections }: Pick<WorkflowGraph, 'connections'>): GraphConnection[] {
  const found: GraphConnection[] = [];
  for (const [from, byType] of Object.entries(connections ?? {})) {
    for (const [type, outputs] of Object.entries<unknown>(byType ?? {})) {
      if (!Array.isArray(outputs)) continue;
      for (const [fromOutput, ends] of (outputs as unknown[]).entries()) {
        if (!Array.isArray(ends)) continue;
        for (const end of ends as unknown[])
          if (isConnectionEnd(end)) found.push({ from, fromOutput, type, end });
      }
    }
  }
  return found;
}

export const isConnectionEnd = (value: unknown): value is ConnectionEnd =>
  isPlainRecord(value) && typeof value.node === 'string';

/** Changes the connections of each output of a node, of any connection type. Invalid data is kept unchanged. */
export function mapOutputs(byType: OutputsByType, change: (ends: unknown) => unknown): OutputsByType {
  if (!isRecord(byType)) return byType;
  const changed = Object.entries(byType as object).map(([type, outputs]: [string, unknown]) => [
    type,
    Array.isArray(outputs) ? outputs.map(change) : outputs,
  ]);
  return Object.fromEntries(changed) as OutputsByType;
}
