import { ownValue } from '@velmora/core/value/own-value';
import { parentNodesByDepth } from '@velmora/core/workflow/graph/graph-parents';
import { endIndexOf } from '@velmora/core/workflow/graph/read-graph';
import { wiresOf } from '@velmora/core/workflow/graph/wires';
import { MAIN, type ConnectionEnd, type WorkflowGraph } from '@velmora/core/workflow/graph/workflow-graph';
import type { SiteTables } from '../../../kit/feature';
import { linesOfPin, type EngineItem, type ItemLines } from './engine-items';
import type { RunTurnRow } from './run-rows';

type Pins = Readonly<Record<string, unknown>> | undefined;

/**
 * Returns the name that the node `name` of the graph `from` has in `graph`, or undefined if it is not there. A renamed
 * node keeps its id, but a node that was written by hand may have none.
 */
export function nameIn(graph: WorkflowGraph, name: string, from: WorkflowGraph): string | undefined {
  const node = from.nodes.findLast((each) => each.name === name);
  const same = graph.nodes.findLast((each) =>
    each.id && node?.id ? each.id === node.id : each.name === node?.name,
  );
  return same?.name;
}

/**
 * The passes of the node that have ended, oldest first, in the newest run that has any. `graph` is the one in which the
 * node has this name.
 */
export function newestTurnsOf(
  tables: SiteTables,
  workflowId: string,
  graph: WorkflowGraph,
  nodeName: string,
): RunTurnRow[] {
  for (const run of tables.workflowRuns.where({ workflowId }).reverse()) {
    const nameThen = nameIn(run.graph, nodeName, graph);
    if (nameThen === undefined) continue;
    const turns = tables.workflowRunTurns
      .where({ runId: run.id, nodeName: nameThen })
      .filter(({ finishedAt }) => finishedAt !== null);
    if (turns.length > 0) return turns;
  }
  return [];
}

/**
 * The items that the pass gave out, one list for each output line. `outputOf` finds the outputs of other nodes of the
 * same run, so that each item can name the one from which it was made.
 */
export function linesOfTurn(
  turn: RunTurnRow | undefined,
  outputOf: (nodeName: string) => ItemLines | undefined = () => undefined,
): ItemLines {
  const items = (turn?.outputItems ?? []).map((item, at) => {
    const origin = turn?.outputOrigins?.[at];
    return { ...item, from: origin ? outputOf(origin[0])?.flat()[origin[1]] : undefined };
  });
  const lineCount = Math.max(0, ...items.map(({ line }) => line)) + 1;
  return Array.from({ length: lineCount }, (_, at) => items.filter(({ line }) => line === at));
}

/** The output of each node before this one: its pinned items, or else those of its last run. */
export function outputsBefore(
  tables: SiteTables,
  workflowId: string,
  graph: WorkflowGraph,
  nodeName: string,
  pins: Pins = graph.pinData,
): Map<string, ItemLines> {
  const outputs = new Map<string, ItemLines>();
  // The nodes that are farthest away come first, because later items refer to theirs.
  for (const { name, lines } of parentNodesByDepth(graph, nodeName).toReversed()) {
    const pin = ownValue(pins, name);
    if (pin !== undefined) {
      outputs.set(name, linesOfPin(pin));
      continue;
    }
    const turns = newestTurnsOf(tables, workflowId, graph, name);
    // The last pass of a loop gives its items only to the nodes after the loop. For a node inside the loop, this takes
    // the last pass that gave it any.
    const reached = turns.findLast(({ outputItems }) => outputItems.some(({ line }) => lines.includes(line)));
    const turn = reached ?? turns.at(-1);
    if (!turn) continue;
    const { graph: ranGraph } = tables.workflowRuns.get(turn.runId)!;
    const outputOf = (nameThen: string) => outputs.get(nameIn(graph, nameThen, ranGraph) ?? '');
    outputs.set(name, linesOfTurn(turn, outputOf));
  }
  return outputs;
}

/**
 * No node has more input lines than this. An imported graph may name a line with a huge number, and a list would be
 * created for every line before it.
 */
const MOST_INPUTS = 10;

/** The input line at which a wire ends. */
export const inputLineOf = ({ index }: ConnectionEnd): number =>
  Math.min(Math.max(endIndexOf(index) ?? 0, 0), MOST_INPUTS - 1);

/** The items that these outputs bring to the node, one list for each of its input lines. */
export function inputsFrom(
  graph: WorkflowGraph,
  nodeName: string,
  outputs: ReadonlyMap<string, ItemLines>,
): ItemLines {
  const inputs: EngineItem[][] = [[]];
  for (const { from, fromLine, type, end } of wiresOf(graph)) {
    if (type !== MAIN || end.node !== nodeName) continue;
    addToLine(inputs, inputLineOf(end), outputs.get(from)?.[fromLine] ?? []);
  }
  return inputs;
}

export function addToLine(lines: EngineItem[][], line: number, items: readonly EngineItem[]): void {
  while (lines.length <= line) lines.push([]);
  for (const item of items) lines[line]!.push(item);
}
