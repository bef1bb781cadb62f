import { movedTo } from '@velmora/core/media-editor/moved-to';
import { atDragEnd } from '@velmora/ui/drag/at-drag-end';
import { type DragEvent, useState } from 'react';

/** Returns the same key for the same row, for a list whose items are replaced when they change. */
type KeyOf<Item> = (item: Item) => unknown;

/**
 * Sorts a list by dragging one row onto another. `items` must return the current list, because it may change during the
 * drag.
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
    /** The index of the row under the pointer. */
    dragOverIndex,
    /** Returns the drag listeners for the row at `index`. */
    dragListeners: (index: number) => ({
      onDragStart(event: DragEvent) {
        event.dataTransfer.effectAllowed = 'move';
        setDragged({ key: keyOf(items()[index]!) });
        atDragEnd(event, end);
      },
      onDragOver(event: DragEvent) {
        // Rows of other lists and files from outside cannot be dropped here.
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
