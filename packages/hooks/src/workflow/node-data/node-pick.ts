import { createStore, type StoreApi } from 'zustand/vanilla';

/** What the person has chosen in a data pane for each node, such as the pass whose items it shows. */
export interface NodePick {
  picks: ReadonlyMap<string, string>;
  pick(nodeName: string, value: string): void;
  forget(): void;
}

export type NodePickStore = StoreApi<NodePick>;

const NO_PICKS: NodePick['picks'] = new Map();

export const createNodePick = (): NodePickStore =>
  createStore((set, get) => ({
    picks: NO_PICKS,
    pick: (nodeName, value) => set({ picks: new Map(get().picks).set(nodeName, value) }),
    forget: () => set({ picks: NO_PICKS }),
  }));

/** Returns an empty text if nothing was chosen for the node. */
export const pickFor = ({ picks }: NodePick, nodeName: string): string => picks.get(nodeName) ?? '';
