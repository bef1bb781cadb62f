import { isPlainRecord } from '../../value/is-plain-record';
import { isRecord } from '../../value/is-record';
import type { ConnectionEnd, OutputsByType, WorkflowGraph } from './workflow-graph';

export interface Wire {
  /** The name of the node that the wire leaves. */
  from: string;
  /** The output line of that node, counted from 0. */
  fromLine: number;
  type: string;
  end: ConnectionEnd;
}

/**
 * Every wire, in the order in which the graph holds them. A graph may have been written by hand: what has not the shape
 * of a wire is passed over, and either end may name a node that the graph lacks.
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

/** Changes each output line of a node, whatever its type. What has not the shape of lines stays as it is. */
export function mapLines(outputs: OutputsByType, change: (line: unknown) => unknown): OutputsByType {
  if (!isRecord(outputs)) return outputs;
  const changed = Object.entries(outputs as object).map(([type, lines]: [string, unknown]) => [
    type,
    Array.isArray(lines) ? lines.map(change) : lines,
  ]);
  return Object.fromEntries(changed) as OutputsByType;
}
