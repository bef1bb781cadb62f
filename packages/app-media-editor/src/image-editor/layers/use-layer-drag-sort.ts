import { useLatest } from '@velmora/hooks/shared/use-latest';
import { type PointerEvent as ReactPointerEvent, useCallback } from 'react';
import { useEditor } from '../editor-context';
import { useLayerGeometry } from '../stage/layer-geometry-provider';
import { isMainPress, usePointerSession } from '../stage/pointer-session';

export type GripPress = (event: ReactPointerEvent, layerId: string) => void;

/**
 * Sorts the layers by dragging a grip. The dragged layer moves to the position of each layer that it passes, in the
 * panel or on the canvas.
 */
export function useLayerDragSort(): GripPress {
  const { store } = useEditor();
  const session = usePointerSession();
  const canvas = useLatest(useLayerGeometry());

  return useCallback(
    (event, dragged) => {
      event.stopPropagation();
      event.preventDefault();
      if (!isMainPress(event)) return;
      let under: string | null = dragged;
      session.track(
        (move) => {
          move.preventDefault();
          const before = under;
          under = layerAt(move.clientX, move.clientY, canvas.read());
          // The layer moves only when the pointer enters another one. On the canvas the pointer is still above that one
          // afterwards, so the next move would undo it.
          if (under && under !== before && under !== dragged) store.getState().moveLayer(dragged, under);
        },
        () => {},
        event,
      );
    },
    [store, session, canvas],
  );
}

/**
 * Returns the id of the layer at a point. Rows of the panel and the box of a text that is being typed contain it.
 * Elsewhere the canvas finds it, unless something covers the canvas.
 */
function layerAt(x: number, y: number, canvas: ReturnType<typeof useLayerGeometry>): string | null {
  const elements = document.elementsFromPoint(x, y);
  const named = elements.map((element) => element.getAttribute('data-layer-id')).find(Boolean);
  if (named) return named;
  const isOnCanvas = elements[0]?.closest('[data-test="image-editor-stage"]');
  return (isOnCanvas && canvas?.layerIdAt(x, y)) ?? null;
}
