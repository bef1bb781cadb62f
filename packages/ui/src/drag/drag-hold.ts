import { createStore, type StoreApi } from 'zustand/vanilla';

/**
 * What is being dragged between the areas of one screen. The page shows a drag's data to the drop alone, but an
 * area must know before whether it takes it. The screen that draws the areas makes one and hands it down.
 */
export interface DragHold<Payload> {
  store: StoreApi<{ payload: Payload | null }>;
}

export function createDragHold<Payload>(): DragHold<Payload> {
  return { store: createStore(() => ({ payload: null as Payload | null })) };
}
