import { ownValue } from '@velmora/core/value/own-value';
import type { WorkflowGraph } from '@velmora/core/workflow/graph/workflow-graph';
import {
  hasPin,
  isPinCut,
  pinnedItems,
  pinnedOutputs,
  withoutPin,
  withPin,
} from '@velmora/core/workflow/pinned-data/pinned-data';
import type { GraphStore } from './graph-store';

export type PinnedData = ReturnType<typeof createPinnedData>;

/** The pinned items of the open workflow. Pinning is an edit of the graph, so it is saved with it and can be undone. */
export function createPinnedData(store: GraphStore) {
  const held = () => store.getState().graph;
  const edit = (graph: WorkflowGraph) => {
    if (graph !== held()) store.getState().edit(graph);
  };
  return {
    outputsFor: (name: string) => pinnedOutputs(held(), name),
    itemsFor: (name: string) => pinnedItems(held(), name),
    isPinned: (name: string) => hasPin(held(), name),
    isCut: (name: string) => isPinCut(held(), name),
    /** The returned function tells whether the pinned data of a node is still the same. */
    watch() {
      const { pinData } = held();
      return (name: string) => ownValue(held().pinData, name) === ownValue(pinData, name);
    },
    /**
     * `itemLists` are the `json` values of the items, with one list for each output. `isCut` means that these are not
     * all items.
     */
    pin: (name: string, itemLists: readonly (readonly unknown[])[], isCut = false) =>
      edit(withPin(held(), name, itemLists, isCut)),
    unpin: (name: string) => edit(withoutPin(held(), name)),
  };
}
