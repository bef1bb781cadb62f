import { isPlainRecord } from '../../value/is-plain-record';
import { isRecord } from '../../value/is-record';
import type { ConnectionEnd, OutputsByType, WorkflowGraph } from './workflow-graph';

export interface Wire {
  /** The name of the node from which the connection comes. */
  from: string;
  /** The index of the output line. */
  fromLine: number;
  type: string;
  end: ConnectionEnd;
}

/**
 * All connections in the order of the graph. Invalid ones are skipped, because a graph may have been written by hand.
 * Both ends may refer to missing nodes.
 */
export function wiresOf({ connections }: Pick<WorkflowGraph, 'connections'>): Wire[] {
  const wires: Wire[] = [];
  for (const [from, byType] of Object.entries(connections ?? {})) {
    for (const [type, lines] of Object.entries<unknown>(byType ?? {})) {
      if (!Array.isArray(lines)) continue;
      for (const [fromLine, line] of (lines as unknown[]).entries()) {
        if (!Array.isArray(line)) continue;
        for (const end of line as unknown[])
          if (isConnectionEnd(end)) wires.push({ from, fromLine, type, end });
      }
    }
  }
  return wires;
}

export const isConnectionEnd = (value: unknown): value is ConnectionEnd =>
  isPlainRecord(value) && typeof value.node === 'string';

/** Changes each output line of a node, of any connection type. Invalid data is kept unchanged. */
export function mapLines(outputs: OutputsByType, change: (line: unknown) => unknown): OutputsByType {
  if (!isRecord(outputs)) return outputs;
  const changed = Object.entries(outputs as object).map(([type, lines]: [string, unknown]) => [
    type,
    Array.isArray(lines) ? lines.map(change) : lines,
  ]);
  return Object.fromEntries(changed) as OutputsByType;
}
