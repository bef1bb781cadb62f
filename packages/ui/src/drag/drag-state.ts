import { createStore, type StoreApi } from 'zustand/vanilla';

/**
 * What is being dragged between the areas of one screen. Browsers reveal the data of a drag only when it is dropped,
 * but an area must know before whether it accepts it. The screen with the areas creates one and passes it to them.
 */
export interface DragState<Payload> {
  store: StoreApi<{ payload: Payload | null }>;
}

export function createDragState<Payload>(): DragState<Payload> {
  return { store: createStore(() => ({ payload: null as Payload | null })) };
}
