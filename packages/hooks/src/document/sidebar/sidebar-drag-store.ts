import type { DropPlace } from '@velmora/core/document/tree/page-drop';
import { holdsSameData } from '@velmora/core/value/holds-same-data';
import { createStore, type StoreApi } from 'zustand/vanilla';

export interface DropTarget {
  id: string;
  place: DropPlace;
}

export interface SidebarDragState {
  draggingId: string | null;
  dropTarget: DropTarget | null;
  startDrag(id: string): void;
  setDropTarget(target: DropTarget | null): void;
  end(): void;
}

/** One store for the whole sidebar, so that a page can be dragged to another group. */
export function createSidebarDragStore(): StoreApi<SidebarDragState> {
  return createStore<SidebarDragState>()((set, get) => ({
    draggingId: null,
    dropTarget: null,
    startDrag: (draggingId) => set({ draggingId }),
    setDropTarget(dropTarget) {
      // Browsers repeat drag events many times a second, even if the pointer does not move.
      if (!holdsSameData(dropTarget, get().dropTarget)) set({ dropTarget });
    },
    end: () => set({ draggingId: null, dropTarget: null }),
  }));
}
