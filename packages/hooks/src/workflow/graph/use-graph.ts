import type { NodeType, NodeTypeLookup } from '@velmora/core/workflow/node-form/node-type';
import { useMemo } from 'react';
import { useStore } from 'zustand';
import type { EditorStore } from '../editor-store';
import type { GraphState, GraphStore } from './graph-store';

/** Selects a value from a graph store. The component is drawn again only when it changes. */
export const useGraph = <Part>(store: GraphStore, selector: (state: GraphState) => Part): Part =>
  useStore(store, selector);

/**
 * Returns the function that finds a node type by its name. It changes when the types were read, so that its users are
 * drawn again.
 */
export function useNodeTypeLookup(editor: EditorStore): NodeTypeLookup {
  const nodeTypes = useStore(editor, (state) => state.nodeTypes);
  return useMemo(() => {
    const byName = new Map<string, NodeType>(nodeTypes.map((type) => [type.name, type]));
    return (name) => byName.get(name);
  }, [nodeTypes]);
}
