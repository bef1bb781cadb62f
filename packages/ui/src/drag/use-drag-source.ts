import type { DragEvent } from 'react';
import { atDragEnd } from './at-drag-end';
import type { DragState } from './drag-state';

/** Browsers do not start a drag without data, so this type is always set. */
export const CARD_DRAG_TYPE = 'application/x-velmora-card';

export interface DragSource<Payload> {
  dragState: DragState<Payload>;
  payload: Payload;
  disabled?: boolean;
}

/** Returns the props of an element that can be dragged to the areas with the same `dragState`. */
export function useDragSource<Payload>({ dragState, payload, disabled = false }: DragSource<Payload>) {
  if (disabled) return { draggable: false };
  return {
    draggable: true,
    onDragStart: (event: DragEvent) => {
      event.dataTransfer.setData(CARD_DRAG_TYPE, '1');
      event.dataTransfer.effectAllowed = 'move';
      dragState.store.setState({ payload });
      atDragEnd(event, () => dragState.store.setState({ payload: null }));
    },
  };
}
