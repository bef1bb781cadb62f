import { feedersOf } from '@velmora/core/workflow/graph/graph-parents';
import type { RunItem, RunNodeRow } from '@velmora/core/workflow/run/run-record';
import type { RunState } from './run-state';

/**
 * The input items of a pass, if they are certain from the events: only one node is connected to this one, by one line,
 * and both have run once. In other cases, they must be read from the site.
 */
export function pushedInputOf(
  { run, rowsByNode, pushedItems }: Pick<RunState, 'run' | 'rowsByNode' | 'pushedItems'>,
  row: RunNodeRow,
): readonly RunItem[] | undefined {
  if (!run?.graph || rowsByNode.get(row.node_name)?.length !== 1) return undefined;
  const [wire, ...others] = feedersOf(run.graph).get(row.node_name) ?? [];
  const [fed, ...again] = (wire && rowsByNode.get(wire.from)) ?? [];
  if (!wire || !fed || others.length > 0 || again.length > 0) return undefined;
  // If the node before has several outputs, this one got only some of its items.
  const items = pushedItems.get(fed.id);
  return items?.every(({ line }) => line === wire.fromLine) ? items : undefined;
}
