/*
 * Turns the drag events of a page row into a move of that page. The drag store holds the dragged
 * page and the drop marker: dragging over a row checks the place and sets the marker, and the drop
 * sends the place that the marker shows. The tree, the group and the online state are read through
 * `latest` at each event, so the handlers stay valid when these change.
 */
import type { RootGroup } from '@velmora/core/document/page-reach';
import {
  placeFromOffset,
  resolveDrop,
  type DropPlace,
  type ResolvedDrop,
} from '@velmora/core/document/tree/page-drop';
import type { PageTreeStore } from '@velmora/hooks/document/tree/page-tree-store';
import { atDragEnd } from '@velmora/ui/drag/at-drag-end';
import type { DragEvent } from 'react';
import type { SidebarDragStore } from './sidebar-drag-context';

/** This is not a text type, because a page that is dropped into a document or an input would add its id to the text. */
export const PAGE_DRAG_TYPE = 'application/x-velmora-page';

export interface RowDragHandlers {
  onDragStart(event: DragEvent, pageId: string): void;
  onDragOver(event: DragEvent, pageId: string): void;
  onDrop(event: DragEvent, pageId: string): void;
}

export function rowDragHandlers(
  latest: () => { tree: PageTreeStore; group: RootGroup; online: boolean },
  drag: SidebarDragStore,
  sendDrop: (id: string, resolve: () => ResolvedDrop | null) => void,
): RowDragHandlers {
  function resolve(draggedId: string, targetId: string, place: DropPlace): ResolvedDrop | null {
    const { tree, group } = latest();
    const { pages } = tree.getState();
    const target = pages.find(({ id }) => id === targetId);
    return target ? resolveDrop(pages, draggedId, target, place, group) : null;
  }

  return {
    onDragStart(event, pageId) {
      if (!latest().online) return event.preventDefault();
      event.dataTransfer.setData(PAGE_DRAG_TYPE, pageId);
      event.dataTransfer.effectAllowed = 'move';
      drag.getState().startDrag(pageId);
      // Ending the drag clears the store even if the page was not dropped on a row.
      atDragEnd(event, () => drag.getState().end());
    },

    onDragOver(event, pageId) {
      const state = drag.getState();
      // Without `preventDefault`, the browser does not accept a drop on this row.
      if (!latest().online || state.draggingId === null) return state.setDropTarget(null);
      event.preventDefault();
      const { top, height } = event.currentTarget.getBoundingClientRect();
      // With the pointer at 108 over a row that starts at 100 and is 32 high, the place is chosen
      // from the offset 8 of 32.
      const place = placeFromOffset(event.clientY - top, height);
      const mayDrop = resolve(state.draggingId, pageId, place) !== null;
      event.dataTransfer.dropEffect = mayDrop ? 'move' : 'none';
      state.setDropTarget(mayDrop ? { id: pageId, place } : null);
    },

    onDrop(event, pageId) {
      event.preventDefault();
      // The list around the rows has its own drop handler, which would send the same page to the
      // end of the list.
      event.stopPropagation();
      if (!latest().online) return;
      // The page is moved to the position of the marker, even if the pointer has moved when the button was released.
      const { dropTarget } = drag.getState();
      drag.getState().setDropTarget(null);
      // A missing marker also stops here, because undefined never equals a page's id.
      if (dropTarget?.id !== pageId) return;
      // Browsers reveal the data of a drag only at the drop, which is why `onDragOver` takes the
      // id from the store.
      const draggedId = event.dataTransfer.getData(PAGE_DRAG_TYPE);
      sendDrop(draggedId, () => resolve(draggedId, pageId, dropTarget.place));
    },
  };
}
