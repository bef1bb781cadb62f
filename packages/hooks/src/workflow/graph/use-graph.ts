import type { NodeType, NodeTypeLookup } from '@velmora/core/workflow/node-form/node-type';
import { useMemo } from 'react';
import { useStore } from 'zustand';
import type { EditorStore } from '../editor-store';
import type { GraphState, GraphStore } from './graph-store';

/** A part of a graph. What reads it is drawn again only when that part changes. */
export const useGraph = <Part>(store: GraphStore, selector: (state: GraphState) => Part): Part =>
  useStore(store, selector);

/** Finds node types by name. It is a new function once the types have come in, so that what reads it is drawn again. */
export function useNodeTypeLookup(editor: EditorStore): NodeTypeLookup {
  const nodeTypes = useStore(editor, (state) => state.nodeTypes);
  return useMemo(() => {
    const byName = new Map<string, NodeType>(nodeTypes.map((type) => [type.name, type]));
    return (name) => byName.get(name);
  }, [nodeTypes]);
}
