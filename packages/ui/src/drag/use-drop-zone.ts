import { useState, type DragEvent } from 'react';
import { useStore } from 'zustand';
import type { DragHold } from './drag-hold';

export interface DropZone<Payload> {
  hold: DragHold<Payload>;
  accepts: (payload: Payload) => boolean;
  onDrop: (payload: Payload) => void;
}

/** Returns the props of an area that accepts drags with the same `hold`. Other drags, such as files, are ignored. */
export function useDropZone<Payload>({ hold, accepts, onDrop }: DropZone<Payload>) {
  const [standing, setStanding] = useState<'none' | 'takes' | 'refuses'>('none');
  const isHeld = useStore(hold.store, ({ payload }) => payload !== null);

  return {
    isOver: isHeld && standing === 'takes',
    refused: isHeld && standing === 'refuses',
    handlers: {
      onDragOver: (event: DragEvent) => {
        const { payload } = hold.store.getState();
        if (payload === null) return;
        const takes = accepts(payload);
        if (takes) event.preventDefault();
        event.dataTransfer.dropEffect = takes ? 'move' : 'none';
        setStanding(takes ? 'takes' : 'refuses');
      },
      onDragLeave: (event: DragEvent) => {
        if (leftTheArea(event)) setStanding('none');
      },
      onDrop: (event: DragEvent) => {
        setStanding('none');
        const { payload } = hold.store.getState();
        if (payload === null || !accepts(payload)) return;
        event.preventDefault();
        hold.store.setState({ payload: null });
        onDrop(payload);
      },
    },
  };
}

/** Browsers also send this event when the pointer moves to a child of the area. */
export function leftTheArea({ currentTarget, relatedTarget }: DragEvent): boolean {
  return !(relatedTarget instanceof Node && currentTarget.contains(relatedTarget));
}
