import { hasSameJson } from '@velmora/core/json/has-same-json';
import { updateNode } from '@velmora/core/workflow/graph/graph-edits';
import { settledName } from '@velmora/core/workflow/graph/node-names';
import { renameNode } from '@velmora/core/workflow/graph/rename-node';
import type { GraphNode, WorkflowGraph } from '@velmora/core/workflow/graph/workflow-graph';
import { wholeTextKeysOf } from '@velmora/core/workflow/node-form/field-values';
import {
  draftOf,
  NO_SETTINGS,
  nodeChangesOf,
  type NodeSettings,
} from '@velmora/core/workflow/node-form/node-settings-rules';
import type { NodeType, NodeTypeLookup } from '@velmora/core/workflow/node-form/node-type';
import { createStore, type StoreApi } from 'zustand/vanilla';
import type { GraphStore } from '../graph/graph-store';

type Values = Readonly<Record<string, unknown>>;

/** "form" for a box by which the node runs, "items" for one in which somebody types the data to pin. */
export type HalfTypedKind = 'form' | 'items';

/** The working copy of the open node. Only `apply` and `close` write it into the graph. */
export interface NodeSettingsState {
  /** The name of the open node. Null while the window is shut. */
  openName: string | null;
  /** The node's `parameters` as they are being edited. */
  values: Values;
  draft: NodeSettings;
  /** The boxes that show typed text which is not saved yet, such as half a JSON text. Only they hold it. */
  halfTyped: ReadonlyMap<string, HalfTypedKind>;

  /** Applies the copy that was open so far. A name that no node has shuts the window. */
  open(name: string): void;
  /** An undefined value takes the key away. */
  setValue(key: string, value: unknown): void;
  setDraft(changes: Partial<NodeSettings>): void;
  /** Null for a box without such text. */
  setHalfTyped(box: string, kind: HalfTypedKind | null): void;
  /**
   * Writes the copy into the graph and leaves it open. Returns the name that the node now has, by which a run asks for
   * it, or null when no node is open.
   */
  apply(): string | null;
  /** Applies the copy, then shuts. */
  close(): void;
  /** Shuts and throws the copy away. */
  cancel(): void;
}

export type NodeSettingsStore = StoreApi<NodeSettingsState>;

export interface NodeSettingsView extends Pick<NodeSettingsState, 'values' | 'draft'> {
  node: GraphNode | null;
  type: NodeType | null;
  isOpen: boolean;
  /** Whether the copy differs from the node. */
  isDirty: boolean;
}

const SHUT = {
  openName: null,
  values: Object.freeze({}),
  draft: NO_SETTINGS,
  halfTyped: new Map() as ReadonlyMap<string, HalfTypedKind>,
};

/** The graph store is the one of the whole editor. A graph that comes in whole shuts the window. */
export function createNodeSettingsStore({
  graph,
  typeOf,
}: {
  graph: GraphStore;
  typeOf: NodeTypeLookup;
}): NodeSettingsStore {
  const copyOf = (name: string) => {
    const node = openNode(graph.getState().graph, name);
    return node ? { openName: name, values: { ...node.parameters }, draft: draftOf(node) } : SHUT;
  };

  const store = createStore<NodeSettingsState>((set, get) => ({
    ...SHUT,

    open(name) {
      get().apply();
      set(copyOf(name));
    },
    setValue: (key, value) => set({ values: { ...get().values, [key]: value } }),
    setDraft: (changes) => set({ draft: { ...get().draft, ...changes } }),
    setHalfTyped(box, kind) {
      const halfTyped = new Map(get().halfTyped);
      if (kind) halfTyped.set(box, kind);
      else if (!halfTyped.delete(box)) return;
      set({ halfTyped });
    },

    apply() {
      const { openName, values, draft } = get();
      const held = graph.getState().graph;
      const node = openNode(held, openName);
      if (!node) return null;
      if (!differs(node, get())) return node.name;

      const name = settledName(held, node.name, draft.name);
      const updated = updateNode(held, node.name, nodeChangesOf(values, draft));
      // One edit, so that one step back takes all of it back.
      graph
        .getState()
        .edit(renameNode(updated, node.name, name, (each) => wholeTextKeysOf(typeOf(each.type))));
      // The rename may have rewritten Expressions of this very node.
      set(copyOf(name));
      return name;
    },
    close() {
      get().apply();
      set(SHUT);
    },
    cancel: () => set(SHUT),
  }));

  graph.subscribe((now, before) => {
    // The next workflow may have a node of the same name, which must not get this copy.
    if (now.loadCount !== before.loadCount) store.getState().cancel();
  });
  return store;
}

export function nodeSettingsView(
  graph: WorkflowGraph,
  state: Pick<NodeSettingsState, 'openName' | 'values' | 'draft'>,
  typeOf: NodeTypeLookup,
): NodeSettingsView {
  const { openName, values, draft } = state;
  const node = openNode(graph, openName);
  return {
    node,
    type: (node && typeOf(node.type)) ?? null,
    isOpen: node !== null,
    isDirty: node !== null && differs(node, state),
    values,
    draft,
  };
}

/** Whether leaving the workflow now would lose work: on the canvas or in the window of a node. */
export function hasUnsavedWork(graph: GraphStore, settings: NodeSettingsStore): boolean {
  const { graph: held, isDirty } = graph.getState();
  const node = openNode(held, settings.getState().openName);
  const { halfTyped } = settings.getState();
  return isDirty || (node !== null && (halfTyped.size > 0 || differs(node, settings.getState())));
}

const openNode = ({ nodes }: WorkflowGraph, name: string | null) =>
  nodes.find((node) => node.name === name) ?? null;

/** A node may hold what the form reads in another way, so both sides are compared as the form reads them. */
const differs = (node: GraphNode, { values, draft }: Pick<NodeSettingsState, 'values' | 'draft'>) =>
  !hasSameJson(values, { ...node.parameters }) || !hasSameJson(draft, draftOf(node));
