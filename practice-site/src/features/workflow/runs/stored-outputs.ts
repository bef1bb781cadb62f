import { ownValue } from '@velmora/core/value/own-value';
import { parentNodesByDepth } from '@velmora/core/workflow/graph/graph-parents';
import { endIndexOf } from '@velmora/core/workflow/graph/read-graph';
import { connectionsOf } from '@velmora/core/workflow/graph/graph-connections';
import { MAIN, type ConnectionEnd, type WorkflowGraph } from '@velmora/core/workflow/graph/workflow-graph';
import type { SiteTables } from '../../../kit/feature';
import { outputsOfPin, type EngineItem, type ItemLists } from './engine-items';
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
 * The items that the pass gave out, one list for each output. `outputOf` finds the outputs of other nodes of the same
 * run, so that each item can name the one from which it was made.
 */
export function outputsOfTurn(
  turn: RunTurnRow | undefined,
  outputOf: (nodeName: string) => ItemLists | undefined = () => undefined,
): ItemLists {
  const items = (turn?.outputItems ?? []).map((item, at) => {
    const origin = turn?.outputOrigins?.[at];
    return { ...item, from: origin ? outputOf(origin[0])?.flat()[origin[1]] : undefined };
  });
  const outputCount = Math.max(0, ...items.map(({ line }) => line)) + 1;
  return Array.from({ length: outputCount }, (_, at) => items.filter(({ line }) => line === at));
}

/** The output of each node before this one: its pinned items, or else those of its last run. */
export function outputsBefore(
  tables: SiteTables,
  workflowId: string,
  graph: WorkflowGraph,
  nodeName: string,
  pins: Pins = graph.pinData,
): Map<string, ItemLists> {
  const outputs = new Map<string, ItemLists>();
  // The nodes that are farthest away come first, because later items refer to theirs.
  for (const { name, outputs: leading } of parentNodesByDepth(graph, nodeName).toReversed()) {
    const pin = ownValue(pins, name);
    if (pin !== undefined) {
      outputs.set(name, outputsOfPin(pin));
      continue;
    }
    const turns = newestTurnsOf(tables, workflowId, graph, name);
    // The last pass of a loop gives its items only to the nodes after the loop. For a node inside the loop, this takes
    // the last pass that gave it any.
    const reached = turns.findLast(({ outputItems }) =>
      outputItems.some(({ line }) => leading.includes(line)),
    );
    const turn = reached ?? turns.at(-1);
    if (!turn) continue;
    const { graph: ranGraph } = tables.workflowRuns.get(turn.runId)!;
    const outputOf = (nameThen: string) => outputs.get(nameIn(graph, nameThen, ranGraph) ?? '');
    outputs.set(name, outputsOfTurn(turn, outputOf));
  }
  return outputs;
}

/**
 * No node has more inputs than this. An imported graph may name one with a huge number, and a list would be created for
 * every input before it.
 */
const MOST_INPUTS = 10;

/** The index of the input at which a connection ends. */
export const inputOf = ({ index }: ConnectionEnd): number =>
  Math.min(Math.max(endIndexOf(index) ?? 0, 0), MOST_INPUTS - 1);

/** The items that these outputs bring to the node, one list for each of its inputs. */
export function inputsFrom(
  graph: WorkflowGraph,
  nodeName: string,
  outputs: ReadonlyMap<string, ItemLists>,
): ItemLists {
  const inputs: EngineItem[][] = [[]];
  for (const { from, fromOutput, type, end } of connectionsOf(graph)) {
    if (type !== MAIN || end.node !== nodeName) continue;
    addToInput(inputs, inputOf(end), outputs.get(from)?.[fromOutput] ?? []);
  }
  return inputs;
}

export function addToInput(inputs: EngineItem[][], index: number, items: readonly EngineItem[]): void {
  while (inputs.length <= index) inputs.push([]);
  for (const item of items) inputs[index]!.push(item);
}
