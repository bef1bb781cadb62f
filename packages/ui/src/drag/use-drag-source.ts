import type { DragEvent } from 'react';
import { atDragEnd } from './at-drag-end';
import type { DragHold } from './drag-hold';

/** Browsers do not start a drag without data, so this type is always set. */
export const CARD_DRAG_TYPE = 'application/x-velmora-card';

export interface DragSource<Payload> {
  hold: DragHold<Payload>;
  payload: Payload;
  disabled?: boolean;
}

/** Returns the props of an element that can be dragged to the areas with the same `hold`. */
export function useDragSource<Payload>({ hold, payload, disabled = false }: DragSource<Payload>) {
  if (disabled) return { draggable: false };
  return {
    draggable: true,
    onDragStart: (event: DragEvent) => {
      event.dataTransfer.setData(CARD_DRAG_TYPE, '1');
      event.dataTransfer.effectAllowed = 'move';
      hold.store.setState({ payload });
      atDragEnd(event, () => hold.store.setState({ payload: null }));
    },
  };
}
