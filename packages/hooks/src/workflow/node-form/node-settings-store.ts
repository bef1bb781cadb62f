import { hasSameJson } from '@velmora/core/json/has-same-json';
import { ownValue } from '@velmora/core/value/own-value';
import { updateNode } from '@velmora/core/workflow/graph/graph-edits';
import { settledName } from '@velmora/core/workflow/graph/node-names';
import { renameNode } from '@velmora/core/workflow/graph/rename-node';
import type { GraphNode, WorkflowGraph } from '@velmora/core/workflow/graph/workflow-graph';
import { withoutEmptyExpressions } from '@velmora/core/workflow/node-form/choices/mapper-value';
import { wholeTextKeysOf } from '@velmora/core/workflow/node-form/field-values';
import {
  draftOf,
  NO_SETTINGS,
  nodeChangesOf,
  type NodeSettings,
} from '@velmora/core/workflow/node-form/node-settings-rules';
import type { NodeField, NodeType, NodeTypeLookup } from '@velmora/core/workflow/node-form/node-type';
import { createStore, type StoreApi } from 'zustand/vanilla';
import type { GraphStore } from '../graph/graph-store';

type Values = Readonly<Record<string, unknown>>;

/** "form" is an input for a value of the node. "items" is one in which the person types data for pinning. */
export type HalfTypedKind = 'form' | 'items';

/** The edited copy of the open node. Only `apply`, `close` and opening another node write it to the graph. */
export interface NodeSettingsState {
  /** The name of the open node. Null if none is open. */
  openName: string | null;
  /** Whether the open node has just been added. */
  isNew: boolean;
  /** The edited `parameters` of the node. */
  values: Values;
  draft: NodeSettings;
  /** The fields of its type. This is a function because the node types may be read only after the node was opened. */
  fields(): readonly NodeField[];
  /** The inputs with text that is not saved yet, such as incomplete JSON. The text itself is only in the input. */
  halfTyped: ReadonlyMap<string, HalfTypedKind>;

  /** Applies the copy of the node that was open before. If there is no node with this name, none is open afterwards. */
  open(name: string, isNew?: boolean): void;
  /** If the value is undefined, the key is removed. */
  setValue(key: string, value: unknown): void;
  setDraft(changes: Partial<NodeSettings>): void;
  /** `kind` is null if the input has no unsaved text any more. */
  setHalfTyped(box: string, kind: HalfTypedKind | null): void;
  /**
   * Writes the copy to the graph, without closing the node. Returns its current name, which is needed for running it,
   * or null if no node is open.
   */
  apply(): string | null;
  /** Applies the copy and closes the node. */
  close(): void;
  /** Closes the node and discards the copy. */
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

const CLOSED = {
  openName: null,
  isNew: false,
  values: Object.freeze({}),
  draft: NO_SETTINGS,
  fields: () => [],
  halfTyped: new Map() as ReadonlyMap<string, HalfTypedKind>,
};

/** `graph` is the store of the whole editor. When another graph is loaded, the node is closed. */
export function createNodeSettingsStore({
  graph,
  typeOf,
}: {
  graph: GraphStore;
  typeOf: NodeTypeLookup;
}): NodeSettingsStore {
  const copyOf = (name: string) => {
    const node = openNode(graph.getState().graph, name);
    if (!node) return CLOSED;
    const fields = () => typeOf(node.type)?.fields ?? [];
    return { openName: name, values: { ...node.parameters }, draft: draftOf(node), fields };
  };

  const store = createStore<NodeSettingsState>((set, get) => ({
    ...CLOSED,

    open(name, isNew = false) {
      get().apply();
      set({ ...copyOf(name), isNew });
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
      const written = withoutEmptyColumns(node, get());
      const updated = updateNode(held, node.name, nodeChangesOf(written, draft));
      // A single edit, so that it can be undone in one step.
      graph
        .getState()
        .edit(renameNode(updated, node.name, name, (each) => wholeTextKeysOf(typeOf(each.type))));
      // Renaming may also have changed Expressions in this node.
      set({ ...copyOf(name), ...(name === node.name && { values }) });
      return name;
    },
    close() {
      get().apply();
      set(CLOSED);
    },
    cancel: () => set(CLOSED),
  }));

  graph.subscribe((now, before) => {
    // The next workflow may have a node with the same name, which must not get this copy.
    if (now.loadCount !== before.loadCount) store.getState().cancel();
  });
  return store;
}

export function nodeSettingsView(
  graph: WorkflowGraph,
  state: Pick<NodeSettingsState, 'openName' | 'values' | 'draft' | 'fields'>,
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

/** Whether unsaved work would be lost by leaving the workflow, either on the canvas or in the open node. */
export function hasUnsavedWork(graph: GraphStore, settings: NodeSettingsStore): boolean {
  const { graph: held, isDirty } = graph.getState();
  const node = openNode(held, settings.getState().openName);
  const { halfTyped } = settings.getState();
  return isDirty || (node !== null && (halfTyped.size > 0 || differs(node, settings.getState())));
}

const openNode = ({ nodes }: WorkflowGraph, name: string | null) =>
  nodes.find((node) => node.name === name) ?? null;

type Copy = Pick<NodeSettingsState, 'values' | 'fields'>;

/** The node may contain values that the form normalises, so both sides are compared in the form's version. */
const differs = (node: GraphNode, copy: Copy & Pick<NodeSettingsState, 'draft'>) =>
  !hasSameJson(withBlanksOf(node, copy), { ...node.parameters }) || !hasSameJson(copy.draft, draftOf(node));

/**
 * Returns the values, but each blank one as the node has it. Otherwise, a field without a value would count as changed
 * after text was typed there and deleted again.
 */
function withBlanksOf(node: GraphNode, copy: Copy): Values {
  // The person adds and removes these as options, so they count even without a value.
  const optionKeys = copy.fields().flatMap(({ readsTopFirst = [] }) => readsTopFirst);
  return mapValues(withoutEmptyColumns(node, copy), (key, value) => {
    const saved = ownValue(node.parameters, key);
    return isBlank(value) && isBlank(saved) && !optionKeys.includes(key) ? saved : value;
  });
}

const isBlank = (value: unknown) => value === undefined || value === null || value === '';

/** The open form needs the sign of an Expression that is still empty, but the run would empty the column by it. */
function withoutEmptyColumns({ parameters }: GraphNode, { values, fields }: Copy): Values {
  const mappers = fields().flatMap(({ kind, key }) => (kind === 'resourceMapper' ? [key] : []));
  return mapValues(values, (key, value) =>
    mappers.includes(key) ? withoutEmptyExpressions(value, ownValue(parameters, key)) : value,
  );
}

const mapValues = (values: Values, change: (key: string, value: unknown) => unknown): Values =>
  Object.fromEntries(Object.entries(values).map(([key, value]) => [key, change(key, value)]));
