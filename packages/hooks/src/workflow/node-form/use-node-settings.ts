import type { NodeTypeLookup } from '@velmora/core/workflow/node-form/node-type';
import { useMemo } from 'react';
import { useStore } from 'zustand';
import type { GraphStore } from '../graph/graph-store';
import { nodeSettingsView, type NodeSettingsStore, type NodeSettingsView } from './node-settings-store';

/** The open node, its edited copy, and whether the two differ. */
export function useNodeSettings(
  settings: NodeSettingsStore,
  graph: GraphStore,
  typeOf: NodeTypeLookup,
): NodeSettingsView {
  const openName = useStore(settings, (state) => state.openName);
  const values = useStore(settings, (state) => state.values);
  const draft = useStore(settings, (state) => state.draft);
  const fields = useStore(settings, (state) => state.fields);
  const held = useStore(graph, (state) => state.graph);
  // When the node types were read, the cards change, but the graph does not.
  const cards = useStore(graph, (state) => state.nodes);
  return useMemo(
    () => nodeSettingsView(held, { openName, values, draft, fields }, typeOf),
    // oxlint-disable-next-line react-hooks/exhaustive-deps
    [held, cards, openName, values, draft, fields, typeOf],
  );
}
