import {
  type DragListStore,
  type DropSide,
  dropSideOf,
  isDragging,
  isDropLast,
  isDropTarget,
} from '@velmora/core/drag/drag-list';
import { useStore } from 'zustand';

/** The marks of one row, each read on its own: a row draws again only when one of its own changes. */
export function useDragRow(
  { store }: { store: DragListStore },
  owner: unknown,
  index: number,
  length: number,
): { dragging: boolean; dropTarget: boolean; dropLast: boolean } {
  return {
    dragging: useStore(store, (state) => isDragging(state, owner, index)),
    dropTarget: useStore(store, (state) => isDropTarget(state, owner, index)),
    dropLast: useStore(store, (state) => isDropLast(state, owner, index, length)),
  };
}

/**
 * The side on which a drop lands, for the row under the pointer. It changes with each row that the pointer
 * crosses, so only rows that show it ask.
 */
export function useDropSide(
  { store }: { store: DragListStore },
  owner: unknown,
  index: number,
): DropSide | null {
  return useStore(store, (state) => dropSideOf(state, owner, index));
}
