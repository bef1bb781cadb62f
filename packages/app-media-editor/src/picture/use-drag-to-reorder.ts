import { movedTo } from '@velmora/core/media-editor/moved-to';
import { atDragEnd } from '@velmora/ui/drag/at-drag-end';
import { type DragEvent, useState } from 'react';

/** Tells whether two items are the same row, for a list whose items are replaced when they change. */
type KeyOf<Item> = (item: Item) => unknown;

/**
 * Sorts a list by dragging one row onto another. `items` returns the list as it is at the moment of the call, since it
 * may change during the drag.
 */
export function useDragToReorder<Item>(
  items: () => readonly Item[],
  onReorder: (items: Item[]) => void,
  keyOf: KeyOf<Item> = (item) => item,
) {
  const [dragged, setDragged] = useState<{ key: unknown } | null>(null);
  const [dragOverIndex, setDragOverIndex] = useState<number | null>(null);

  const placeOfDragged = () => (dragged ? items().findIndex((item) => keyOf(item) === dragged.key) : -1);
  const end = () => {
    setDragged(null);
    setDragOverIndex(null);
  };
  const place = placeOfDragged();

  return {
    draggedIndex: place < 0 ? null : place,
    /** The row under the drag. */
    dragOverIndex,
    /** The handlers of the row at `index`. */
    dragListeners: (index: number) => ({
      onDragStart(event: DragEvent) {
        event.dataTransfer.effectAllowed = 'move';
        setDragged({ key: keyOf(items()[index]!) });
        atDragEnd(event, end);
      },
      onDragOver(event: DragEvent) {
        // A row of another list, or a file from outside, cannot land here.
        if (!dragged) return;
        event.preventDefault();
        event.dataTransfer.dropEffect = 'move';
        setDragOverIndex(index);
      },
      onDragLeave: () => setDragOverIndex(null),
      onDrop(event: DragEvent) {
        event.preventDefault();
        const from = placeOfDragged();
        if (from >= 0 && from !== index) onReorder(movedTo(items(), from, index));
        end();
      },
      onDragEnd: end,
    }),
  };
}
