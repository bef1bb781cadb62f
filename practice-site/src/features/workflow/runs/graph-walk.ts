import type { GraphNode, WorkflowGraph } from '@velmora/core/workflow/graph/workflow-graph';
import { MAIN } from '@velmora/core/workflow/graph/workflow-graph';
import { connectionsOf } from '@velmora/core/workflow/graph/graph-connections';
import type { EngineItem, ItemLists } from './engine-items';
import type { Turn } from './unfinished-run';
import { addToInput, inputOf } from './stored-outputs';

/** Decides which node runs next, and with which items. */
export function createGraphWalk(graph: WorkflowGraph, first: Turn) {
  const connections = connectionsOf(graph).filter(({ type }) => type === MAIN);
  const nodes = new Map(graph.nodes.map((node) => [node.name, node]));
  /** Nodes that have received items on some of their inputs, but not yet on all. */
  const gathering = new Map<string, { turn: Turn; inputs: EngineItem[][]; left: Set<number> }>();
  const turns = [first];

  /** Returns the pass that these items start. Empty while items for the node's other inputs are still missing. */
  const arrive = (node: GraphNode, input: number, items: readonly EngineItem[], before: string): Turn[] => {
    const connected = new Set(
      connections.filter(({ end }) => end.node === node.name).map(({ end }) => inputOf(end)),
    );
    if (connected.size < 2) return [{ node, inputs: [items], before }];
    const inputs: EngineItem[][] = [];
    const held = gathering.get(node.name) ?? { turn: { node, inputs, before }, inputs, left: connected };
    gathering.set(node.name, held);
    addToInput(held.inputs, input, items);
    held.left.delete(input);
    if (held.left.size > 0) return [];
    gathering.delete(node.name);
    return [held.turn];
  };

  return {
    /** The next node to run. Undefined once no items are on their way. */
    next(): Turn | undefined {
      const turn = turns.shift();
      if (turn) return turn;
      // A node that still waits for an input now runs without it: the branch that leads there was not taken.
      const [waiting] = gathering.values();
      if (waiting) gathering.delete(waiting.turn.node.name);
      return waiting?.turn;
    },

    /** Sends what a node gave out along its connections. One branch runs to its end before the next one starts. */
    send(node: GraphNode, outputs: ItemLists): void {
      const reached = connections
        .filter(({ from }) => from === node.name)
        .flatMap(({ fromOutput, end }) => {
          const [into, items] = [nodes.get(end.node), outputs[fromOutput] ?? []];
          return into && items.length > 0 ? arrive(into, inputOf(end), items, node.name) : [];
        });
      turns.unshift(...reached);
    },
  };
}
