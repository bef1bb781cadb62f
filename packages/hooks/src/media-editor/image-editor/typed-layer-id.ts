import type { ImageEditorStore } from './image-editor-state';

/** The id of the text layer that is being edited, for the component that draws the layers. */
export interface TypedLayerId {
  (): string | null;
  /** Calls the listener only when the id has changed. Returns the function that unsubscribes it. */
  subscribe(listener: () => void): () => void;
}

export function typedLayerIdOf(store: ImageEditorStore): TypedLayerId {
  const subscribe = (listener: () => void) =>
    store.subscribe(({ editingTextLayerId }, before) => {
      if (editingTextLayerId !== before.editingTextLayerId) listener();
    });
  return Object.assign(() => store.getState().editingTextLayerId, { subscribe });
}

/** Used where the layers are drawn but cannot be edited. */
export const noTypedLayer: TypedLayerId = Object.assign(() => null, { subscribe: () => () => {} });
