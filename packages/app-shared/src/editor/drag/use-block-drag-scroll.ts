import type { Editor } from '@tiptap/core';
import { BLOCK_DRAG_SPEED, edgeScroll } from '@velmora/editor/content-editor/edge-scroll';
import { scrollableAncestor } from '@velmora/editor/content-editor/scroll-panes';
import { useEffect } from 'react';

export interface BlockDragScrollOptions {
  editor: Editor | null;
  root: HTMLElement | null;
  editable: boolean;
}

/** Scrolls when the editor's own blocks are dragged near the edge with the mouse. Other drags don't scroll. */
export function useBlockDragScroll({ editor, root, editable }: BlockDragScrollOptions): void {
  useEffect(() => {
    if (!editor || !editable) return;
    const scroll = edgeScroll({ max: BLOCK_DRAG_SPEED });
    const listening = new AbortController();
    const options = { capture: true, signal: listening.signal };
    // The scrolling element is looked up once in each drag.
    let found: { pane: Element | null } | null = null;

    function stop(): void {
      found = null;
      scroll.stop();
    }

    // During a drag, the browser sends no `mousemove` events.
    function onDragOver({ clientY }: DragEvent): void {
      if (!editor?.view.dragging) return stop();
      found ??= { pane: scrollableAncestor(root) };
      scroll.pointAt(clientY);
      scroll.start(found.pane);
    }

    document.addEventListener('dragover', onDragOver, options);
    document.addEventListener('dragend', stop, options);
    document.addEventListener('drop', stop, options);
    return () => {
      listening.abort();
      stop();
    };
  }, [editor, root, editable]);
}
