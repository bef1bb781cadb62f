import type { ImageEditorStore } from './image-editor-state';

/** The text layer that is typed in, for whoever draws the layers. */
export interface TypedLayerId {
  (): string | null;
  /** Calls only when the id changed. Returns what unsubscribes. */
  subscribe(listener: () => void): () => void;
}

export function typedLayerIdOf(store: ImageEditorStore): TypedLayerId {
  const subscribe = (listener: () => void) =>
    store.subscribe(({ editingTextLayerId }, before) => {
      if (editingTextLayerId !== before.editingTextLayerId) listener();
    });
  return Object.assign(() => store.getState().editingTextLayerId, { subscribe });
}

/** For drawings of the layers in which nobody types. */
export const noTypedLayer: TypedLayerId = Object.assign(() => null, { subscribe: () => () => {} });
