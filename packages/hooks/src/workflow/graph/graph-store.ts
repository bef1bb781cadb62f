import { hasSameJson } from '@velmora/core/json/has-same-json';
import { withHeldRows } from '@velmora/core/value/with-held-rows';
import {
  toCanvasEdges,
  toCanvasNodes,
  type CanvasCard,
  type CanvasEdge,
} from '@velmora/core/workflow/graph/canvas-cards';
import type { NodeConnection } from '@velmora/core/workflow/graph/graph-connections';
import {
  addNode,
  connect,
  disconnect,
  moveNode,
  removeNodes,
  updateNode,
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
  /** The cards and connections of `graph`. They do not depend on a run, so they stay the same during its events. */
  nodes: readonly CanvasCard[];
  edges: readonly CanvasEdge[];
  /** Whether the graph differs from the saved one. */
  isDirty: boolean;
  /** The number of times that `setGraph` was called. */
  loadCount: number;
  /** The id of the workflow for which `setGraph` was last called. */
  loadedFor: string | null;
  /** The number of times that `replace` was called. */
  replaceCount: number;

  /** Shows a graph that was loaded. It counts as saved, unless it had to be repaired. */
  setGraph(graph: WorkflowGraph, loadedFor?: string | null): void;
  /**
   * Must be called when a graph is sent. Until it is known to be saved, every graph counts as unsaved, even if the edits
   * are undone, because the site may already have the sent one. Call the returned function if the site has refused it.
   */
  markSending(): () => void;
  /** Must be called with the sent graph when it was saved. Edits made since then stay unsaved. */
  markSaved(sent: WorkflowGraph): void;
  /** Returns the new name, which may differ from `to`. */
  rename(from: string, to: string): string;
  add(wanted: WantedNode): GraphNode;
  remove(names: Iterable<string>): void;
  connect(connection: NodeConnection): void;
  disconnect(connection: NodeConnection): void;
  move(name: string, position: GraphNode['position']): void;
  update(name: string, changes: NodeChanges): void;
  /** Replaces the graph by an edited copy of it. */
  edit(graph: WorkflowGraph): void;
  /** Replaces the graph by an unrelated one. The canvas then moves so that all of it is visible. */
  replace(graph: WorkflowGraph): void;
  /** Computes the cards again. Used when the node types were read. */
  redraw(): void;
}

export type GraphStore = StoreApi<GraphState>;

export interface GraphStoreParts {
  initial?: WorkflowGraph;
  typeOf: NodeTypeLookup;
}

/** The graph of a canvas. All edits are made through this store. */
export function createGraphStore({ initial = EMPTY_GRAPH, typeOf }: GraphStoreParts): GraphStore {
  /** Null if it is not known which graph the site has. */
  let saved: WorkflowGraph | null = initial;

  const load = (given: WorkflowGraph) => {
    const graph = readGraph(given);
    saved = withOwnNodes(graph);
    // A graph that had to be repaired counts as unsaved, so that it is saved before a run.
    return withOwnNames(graph);
  };

  return createStore<GraphState>((set, get) => {
    const drawn = (graph: WorkflowGraph, edges: readonly CanvasEdge[]) => ({
      graph,
      nodes: toCanvasNodes(graph, typeOf),
      edges: withHeldRows(edges, toCanvasEdges(graph)),
      isDirty: !hasSameJson(graph, saved),
    });
    const edit = (graph: WorkflowGraph) => set(drawn(graph, get().edges));
    const setSaved = (graph: WorkflowGraph | null) => {
      saved = graph;
      set({ isDirty: !hasSameJson(get().graph, saved) });
    };

    return {
      ...drawn(load(initial), []),
      loadCount: 0,
      loadedFor: null,
      replaceCount: 0,

      setGraph(given, loadedFor = null) {
        set({ ...drawn(load(given), []), loadCount: get().loadCount + 1, loadedFor });
      },
      markSending() {
        const before = saved;
        setSaved(null);
        return () => setSaved(before);
      },
      markSaved: setSaved,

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
      connect: (join) => edit(connect(get().graph, join)),
      disconnect: (join) => edit(disconnect(get().graph, join)),
      move: (name, position) => edit(moveNode(get().graph, name, position)),
      update: (name, changes) => edit(updateNode(get().graph, name, changes)),
      edit,
      replace: (graph) => set({ ...drawn(graph, []), replaceCount: get().replaceCount + 1 }),
      redraw: () => edit(get().graph),
    };
  });
}

/** Must be used for a graph that is kept to be compared, because drawing gives an id to each node that has none. */
export const withOwnNodes = (graph: WorkflowGraph): WorkflowGraph => ({
  ...graph,
  nodes: graph.nodes.map((node) => ({ ...node })),
});
