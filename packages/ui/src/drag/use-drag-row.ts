import { type DragListStore, isDragging, isDropLast, isDropTarget } from '@velmora/core/drag/drag-list';
import { useStore } from 'zustand';

/**
 * The drag state of one row. Each value is read separately, so that a row is rendered again only when one of its own
 * changes.
 */
export function useDragRow(
  { store }: { store: DragListStore },
  index: number,
  length: number,
): { dragging: boolean; dropTarget: boolean; dropLast: boolean } {
  return {
    dragging: useStore(store, (state) => isDragging(state, index)),
    dropTarget: useStore(store, (state) => isDropTarget(state, index)),
    dropLast: useStore(store, (state) => isDropLast(state, index, length)),
  };
}
