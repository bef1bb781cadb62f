import { ownValue } from '@velmora/core/own-value';
import { feedersOf, parentNodesByDepth } from '@velmora/core/workflow/graph/graph-parents';
import type { WorkflowGraph } from '@velmora/core/workflow/graph/workflow-graph';
import type { SiteTables } from '../../../kit/feature';
import { linesOfPin, type EngineItem, type ItemLines } from './engine-items';
import type { RunPassRow } from './run-rows';

type Pins = Readonly<Record<string, unknown>> | undefined;

/** The passes of the node in the newest run in which it gave something out, oldest first. */
export function newestPassesOf(tables: SiteTables, workflowId: string, nodeName: string): RunPassRow[] {
  for (const run of tables.workflowRuns.where({ workflowId }).reverse()) {
    const passes = tables.workflowRunPasses
      .where({ runId: run.id, nodeName })
      .filter(({ finishedAt }) => finishedAt !== null);
    if (passes.length > 0) return passes;
  }
  return [];
}

export function linesOfPass(pass: RunPassRow | undefined): ItemLines {
  const items = pass?.outputItems ?? [];
  const lineCount = Math.max(0, ...items.map(({ line }) => line)) + 1;
  return Array.from({ length: lineCount }, (_, at) => items.filter(({ line }) => line === at));
}

/** What each node before this one would hand on: its pin, or else what it gave out last. */
export function outputsBefore(
  tables: SiteTables,
  workflowId: string,
  graph: WorkflowGraph,
  nodeName: string,
  pins: Pins = graph.pinData,
): Map<string, ItemLines> {
  return new Map(
    parentNodesByDepth(graph, nodeName).flatMap(({ name }) => {
      const pin = ownValue(pins, name);
      if (pin !== undefined) return [[name, linesOfPin(pin)] as const];
      const pass = newestPassesOf(tables, workflowId, name).at(-1);
      return pass ? [[name, linesOfPass(pass)] as const] : [];
    }),
  );
}

/** The items that these outputs bring to the node. */
export const inputFrom = (
  graph: WorkflowGraph,
  nodeName: string,
  outputs: ReadonlyMap<string, ItemLines>,
): EngineItem[] =>
  (feedersOf(graph).get(nodeName) ?? []).flatMap(({ from, fromLine }) => [
    ...(outputs.get(from)?.[fromLine] ?? []),
  ]);
