import { feedersOf } from '@velmora/core/workflow/graph/graph-parents';
import type { RunItem, RunNodeRow } from '@velmora/core/workflow/run/run-record';
import type { RunState } from './run-state';

/**
 * The items that a pass took in, if the events told them without a doubt: one node feeds this one over one line, and
 * both made a single pass. In any other case only the site knows.
 */
export function pushedInputOf(
  { run, rowsByNode, given }: Pick<RunState, 'run' | 'rowsByNode' | 'given'>,
  row: RunNodeRow,
): readonly RunItem[] | undefined {
  if (!run?.graph || rowsByNode.get(row.node_name)?.length !== 1) return undefined;
  const [wire, ...others] = feedersOf(run.graph).get(row.node_name) ?? [];
  const [fed, ...again] = (wire && rowsByNode.get(wire.from)) ?? [];
  if (!wire || !fed || others.length > 0 || again.length > 0) return undefined;
  // A node with several lines out gave only some of its items to this one.
  const items = given.get(fed.id);
  return items?.every(({ line }) => line === wire.fromLine) ? items : undefined;
}
