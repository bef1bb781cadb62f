import type { GraphNode, WorkflowGraph } from '@velmora/core/workflow/graph/workflow-graph';
import { MAIN } from '@velmora/core/workflow/graph/workflow-graph';
import { wiresOf } from '@velmora/core/workflow/graph/wires';
import type { EngineItem, ItemLines } from './engine-items';
import type { Turn } from './unfinished-run';
import { addToLine, inputLineOf } from './stored-outputs';

/** Decides which node runs next, and with which items. */
export function createGraphWalk(graph: WorkflowGraph, first: Turn) {
  const wires = wiresOf(graph).filter(({ type }) => type === MAIN);
  const nodes = new Map(graph.nodes.map((node) => [node.name, node]));
  /** Nodes that have received items on some of their input lines, but not yet on all. */
  const gathering = new Map<string, { turn: Turn; inputs: EngineItem[][]; left: Set<number> }>();
  const turns = [first];

  /** Returns the pass that these items start. Empty while items for the node's other input lines are still missing. */
  const arrive = (node: GraphNode, line: number, items: readonly EngineItem[], before: string): Turn[] => {
    const lines = new Set(
      wires.filter(({ end }) => end.node === node.name).map(({ end }) => inputLineOf(end)),
    );
    if (lines.size < 2) return [{ node, inputs: [items], before }];
    const inputs: EngineItem[][] = [];
    const held = gathering.get(node.name) ?? { turn: { node, inputs, before }, inputs, left: lines };
    gathering.set(node.name, held);
    addToLine(held.inputs, line, items);
    held.left.delete(line);
    if (held.left.size > 0) return [];
    gathering.delete(node.name);
    return [held.turn];
  };

  return {
    /** The next node to run. Undefined once no items are on their way. */
    next(): Turn | undefined {
      const turn = turns.shift();
      if (turn) return turn;
      // A node that still waits for a line now runs without it: the line's branch was not taken.
      const [waiting] = gathering.values();
      if (waiting) gathering.delete(waiting.turn.node.name);
      return waiting?.turn;
    },

    /** Sends what a node gave out along its wires. One branch runs to its end before the next one starts. */
    send(node: GraphNode, lines: ItemLines): void {
      const reached = wires
        .filter(({ from }) => from === node.name)
        .flatMap(({ fromLine, end }) => {
          const [into, items] = [nodes.get(end.node), lines[fromLine] ?? []];
          return into && items.length > 0 ? arrive(into, inputLineOf(end), items, node.name) : [];
        });
      turns.unshift(...reached);
    },
  };
}
