import { hasSameJson } from '@velmora/core/json/has-same-json';
import { holdsSameData } from '@velmora/core/value/holds-same-data';
import {
  toCanvasEdges,
  toCanvasNodes,
  type CanvasCard,
  type CanvasEdge,
} from '@velmora/core/workflow/graph/canvas-cards';
import {
  addNode,
  connect,
  disconnect,
  moveNode,
  removeNodes,
  updateNode,
  type LineJoin,
  type NodeChanges,
  type WantedNode,
} from '@velmora/core/workflow/graph/graph-edits';
import { settledName } from '@velmora/core/workflow/graph/node-names';
import { readGraph, withOwnNames } from '@velmora/core/workflow/graph/read-graph';
import { renameNode } from '@velmora/core/workflow/graph/rename-node';
import { EMPTY_GRAPH, type GraphNode, type WorkflowGraph } from '@velmora/core/workflow/graph/workflow-graph';
import { wholeTextKeysOf } from '@velmora/core/workflow/node-form/field-values';
import type { NodeTypeLookup } from '@velmora/core/workflow/node-form/node-type';
import { createStore, type StoreApi } from 'zustand/vanilla';

export interface GraphState {
  graph: WorkflowGraph;
  /** The cards and lines of `graph`. They know nothing of a run, so its events never make them anew. */
  nodes: readonly CanvasCard[];
  edges: readonly CanvasEdge[];
  /** Whether the graph differs from the one that the site has. */
  isDirty: boolean;
  /** How many whole graphs came from outside. */
  loadCount: number;
  /** The workflow of the last one. */
  loadedFor: string | null;
  /** How many edits put another graph in place of the whole. */
  replaceCount: number;

  /** Takes a whole graph from outside. It counts as saved. */
  setGraph(graph: WorkflowGraph, loadedFor?: string | null): void;
  /** Call it with the graph that was sent once the site has it. What was edited since stays unsaved. */
  markSaved(sent: WorkflowGraph): void;
  /** Returns the name that the node really got. */
  rename(from: string, to: string): string;
  add(wanted: WantedNode): GraphNode;
  remove(names: Iterable<string>): void;
  join(join: LineJoin): void;
  part(join: LineJoin): void;
  move(name: string, position: GraphNode['position']): void;
  update(name: string, changes: NodeChanges): void;
  /** Takes a whole graph that the caller made of the current one. */
  edit(graph: WorkflowGraph): void;
  /** The same for a graph that has nothing to do with the current one. The canvas then shows all of it. */
  replace(graph: WorkflowGraph): void;
  /** Works out the cards again, for node types that have come in. */
  redraw(): void;
}

export type GraphStore = StoreApi<GraphState>;

export interface GraphStoreParts {
  initial?: WorkflowGraph;
  typeOf: NodeTypeLookup;
}

/** The graph that a canvas draws. Every edit reaches the screen through it. */
export function createGraphStore({ initial = EMPTY_GRAPH, typeOf }: GraphStoreParts): GraphStore {
  let saved = initial;

  const load = (given: WorkflowGraph) => {
    const graph = readGraph(given);
    saved = copyOf(graph);
    // A graph that has to be mended before it can be edited counts as unsaved, so that a run saves it first.
    return withOwnNames(graph);
  };

  return createStore<GraphState>((set, get) => {
    const drawn = (graph: WorkflowGraph, edges: readonly CanvasEdge[]) => ({
      graph,
      nodes: toCanvasNodes(graph, typeOf),
      edges: withoutRenewals(edges, toCanvasEdges(graph)),
      isDirty: !hasSameJson(graph, saved),
    });
    const edit = (graph: WorkflowGraph) => set(drawn(graph, get().edges));

    return {
      ...drawn(load(initial), []),
      loadCount: 0,
      loadedFor: null,
      replaceCount: 0,

      setGraph(given, loadedFor = null) {
        set({ ...drawn(load(given), []), loadCount: get().loadCount + 1, loadedFor });
      },
      markSaved(sent) {
        saved = sent;
        set({ isDirty: !hasSameJson(get().graph, saved) });
      },

      rename(from, to) {
        const { graph } = get();
        const name = settledName(graph, from, to);
        edit(renameNode(graph, from, to, (node) => wholeTextKeysOf(typeOf(node.type))));
        return name;
      },
      add(wanted) {
        const { graph, node } = addNode(get().graph, wanted);
        edit(graph);
        return node;
      },
      remove: (names) => edit(removeNodes(get().graph, names)),
      join: (join) => edit(connect(get().graph, join)),
      part: (join) => edit(disconnect(get().graph, join)),
      move: (name, position) => edit(moveNode(get().graph, name, position)),
      update: (name, changes) => edit(updateNode(get().graph, name, changes)),
      edit,
      replace: (graph) => set({ ...drawn(graph, []), replaceCount: get().replaceCount + 1 }),
      redraw: () => edit(get().graph),
    };
  });
}

/** Copies the nodes, since a node that has no id yet is given one in place. */
const copyOf = (graph: WorkflowGraph): WorkflowGraph => ({
  ...graph,
  nodes: graph.nodes.map((node) => ({ ...node })),
});

/** Keeps the objects of the lines that did not change, so that only the others are drawn again. */
function withoutRenewals(before: readonly CanvasEdge[], fresh: readonly CanvasEdge[]): readonly CanvasEdge[] {
  const byId = new Map(before.map((edge) => [edge.id, edge]));
  const edges = fresh.map((edge) => {
    const held = byId.get(edge.id);
    return held && holdsSameData(held, edge) ? held : edge;
  });
  const isSame = edges.length === before.length && edges.every((edge, index) => edge === before[index]);
  return isSame ? before : edges;
}
