import { type PointerEvent as ReactPointerEvent, useCallback } from 'react';
import { useEditor } from '../editor-context';
import { usePointerSession } from '../stage/pointer-session';

export type GripPress = (event: ReactPointerEvent, layerId: string) => void;

/** While a grip is dragged, its layer takes the place of each layer that it passes, in the panel or on the canvas. */
export function useLayerDragSort(): GripPress {
  const { store } = useEditor();
  const session = usePointerSession();

  return useCallback(
    (event, dragged) => {
      event.stopPropagation();
      event.preventDefault();
      session.track(
        (move) => {
          move.preventDefault();
          const passed = namedLayerAt(move.clientX, move.clientY);
          if (passed && passed !== dragged) store.getState().moveLayer(dragged, passed);
        },
        () => {},
      );
    },
    [store, session],
  );
}

/** The layer that an element at this point of the window names: a row of the panel, or the box of a typed text. */
function namedLayerAt(x: number, y: number): string | null {
  for (const element of document.elementsFromPoint(x, y)) {
    const id = element.getAttribute('data-layer-id');
    if (id) return id;
  }
  return null;
}
