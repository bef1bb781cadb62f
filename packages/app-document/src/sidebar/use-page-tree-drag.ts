import type { RootGroup } from '@velmora/core/document/page-reach';
import { resolveContainerDrop, type ResolvedDrop } from '@velmora/core/document/tree/page-drop';
import { runSidebarWrite } from '@velmora/hooks/document/sidebar/run-sidebar-write';
import { createSidebarDragStore } from '@velmora/hooks/document/sidebar/sidebar-drag-store';
import { createTreeDrop } from '@velmora/hooks/document/sidebar/tree-drop';
import { treeDropSend, type ParentChanged } from '@velmora/hooks/document/sidebar/tree-drop-send';
import type { PageTreeStore } from '@velmora/hooks/document/tree/page-tree-store';
import type { PageTreeWrites } from '@velmora/hooks/document/tree/page-tree-writes';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { use, useId, useState, type DragEvent } from 'react';
import { useStore } from 'zustand';
import { PAGE_DRAG_TYPE, rowDragHandlers } from './row-drag-handlers';
import { SidebarDragContext, type SidebarDragStore } from './sidebar-drag-context';

export interface PageTreeDragOptions {
  tree: PageTreeStore;
  group: RootGroup;
  projectId: string | null;
  writes: Pick<PageTreeWrites, 'move'>;
  online: boolean;
  parentChanged: ParentChanged;
}

/** The drag handlers of one heading's tree. They are created once and read the newest options at each event. */
export function usePageTreeDrag(options: PageTreeDragOptions) {
  const latest = useLatest(options);
  const sidebarDrag = use(SidebarDragContext);
  const listId = useId();
  const [{ treeDrop, ...parts }] = useState(() =>
    createPageTreeDrag(latest.read, sidebarDrag ?? createSidebarDragStore(), listId),
  );
  return {
    ...parts,
    question: useStore(treeDrop, (state) => state.question),
    dropsAtEnd: useStore(parts.drag, (state) => state.dropTarget?.id === listId),
  };
}

/** If the pointer is over the empty area of the list, `listId` is used in place of a page's id. */
function createPageTreeDrag(latest: () => PageTreeDragOptions, drag: SidebarDragStore, listId: string) {
  const treeDrop = createTreeDrop((id, resolved) => {
    const { tree, writes, parentChanged } = latest();
    return treeDropSend(tree, (...move) => writes.move(...move), parentChanged)(id, resolved);
  });
  const sendDrop = (id: string, resolve: () => ResolvedDrop | null) =>
    runSidebarWrite(() => treeDrop.getState().drop(id, resolve));

  function resolveAtEnd(draggedId: string | null): ResolvedDrop | null {
    const { tree, group, projectId, online } = latest();
    return online && draggedId
      ? resolveContainerDrop(tree.getState().pages, draggedId, group, projectId)
      : null;
  }

  return {
    drag,
    treeDrop,
    rowHandlers: rowDragHandlers(latest, drag, sendDrop),
    agree: () => runSidebarWrite(() => treeDrop.getState().agree()),
    refuse: () => treeDrop.getState().refuse(),

    dragOverList: (event: DragEvent) => {
      // A row under the pointer has already handled the event.
      if (event.isDefaultPrevented()) return;
      // This is also needed for files from outside, which the browser would otherwise open.
      event.preventDefault();
      const mayDrop = resolveAtEnd(drag.getState().draggingId) !== null;
      event.dataTransfer.dropEffect = mayDrop ? 'move' : 'none';
      drag.getState().setDropTarget(mayDrop ? { id: listId, place: 'after' } : null);
    },

    dragLeaveList: ({ relatedTarget }: DragEvent) => {
      // Browsers report the entered element before the left one, so if the pointer moves to another tree, the target is
      // already the new one.
      const staysInTrees = relatedTarget instanceof Element && relatedTarget.closest('[data-page-tree]');
      if (!staysInTrees) drag.getState().setDropTarget(null);
    },

    dropOnList: (event: DragEvent) => {
      event.preventDefault();
      drag.getState().setDropTarget(null);
      const draggedId = event.dataTransfer.getData(PAGE_DRAG_TYPE);
      sendDrop(draggedId, () => resolveAtEnd(draggedId));
    },
  };
}
