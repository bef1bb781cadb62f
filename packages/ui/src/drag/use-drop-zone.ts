import { useState, type DragEvent } from 'react';
import { useStore } from 'zustand';
import type { DragState } from './drag-state';

export interface DropZone<Payload> {
  dragState: DragState<Payload>;
  accepts: (payload: Payload) => boolean;
  onDrop: (payload: Payload) => void;
}

/** Returns the props of an area that accepts drags with the same `dragState`. Other drags, such as files, are ignored. */
export function useDropZone<Payload>({ dragState, accepts, onDrop }: DropZone<Payload>) {
  const [reaction, setReaction] = useState<'none' | 'takes' | 'refuses'>('none');
  const isHeld = useStore(dragState.store, ({ payload }) => payload !== null);

  return {
    isOver: isHeld && reaction === 'takes',
    refused: isHeld && reaction === 'refuses',
    handlers: {
      onDragOver: (event: DragEvent) => {
        const { payload } = dragState.store.getState();
        if (payload === null) return;
        const takes = accepts(payload);
        if (takes) event.preventDefault();
        event.dataTransfer.dropEffect = takes ? 'move' : 'none';
        setReaction(takes ? 'takes' : 'refuses');
      },
      onDragLeave: (event: DragEvent) => {
        if (leftTheArea(event)) setReaction('none');
      },
      onDrop: (event: DragEvent) => {
        setReaction('none');
        const { payload } = dragState.store.getState();
        if (payload === null || !accepts(payload)) return;
        event.preventDefault();
        dragState.store.setState({ payload: null });
        onDrop(payload);
      },
    },
  };
}

/** Browsers also send this event when the pointer moves to a child of the area. */
export function leftTheArea({ currentTarget, relatedTarget }: DragEvent): boolean {
  return !(relatedTarget instanceof Node && currentTarget.contains(relatedTarget));
}
