/*
 * Gives a picture its live element in the editor, with bars to resize it and a popover to align
 * it. Both controls end in `commit`, which sets one attribute in the document. The editor then
 * passes the new node to `update`, which keeps it in the closure for `draw` to read. `destroy` has
 * to stop both controls, because an open popover listens on the whole page.
 */
import type { Editor, NodeViewRenderer } from '@tiptap/core';
import { createDragValue } from '@velmora/core/web/pointer/drag-value';
import type { PictureSource } from './draw-latest-src';
import { toImageAlign, widthFromDrag, type ImageAlign } from './image-block-rules';
import { buildParts, CONTROL_CLASS, drawParts, type ImageParts } from './image-parts';

const MIN_WIDTH = 80;

type Commit = (patch: { width: number } | { align: ImageAlign }) => void;

export function imageBlockView(pictureSource: PictureSource): NodeViewRenderer {
  return ({ node: first, editor, getPos }) => {
    let node = first;
    const parts = buildParts();
    const draw = () => drawParts(parts, node.attrs, pictureSource);

    const commit: Commit = (patch) => {
      // The position is asked for at each commit, because edits above the picture move it. Whether
      // the editor is editable is also checked again, since that can change after a drag has
      // begun.
      const pos = getPos();
      if (pos === undefined || !editor.isEditable) return;
      // The picture stays selected if an attribute is changed, but not if the node is replaced.
      const { tr } = editor.state;
      for (const [name, value] of Object.entries(patch)) tr.setNodeAttribute(pos, name, value);
      editor.view.dispatch(tr);
    };

    draw();
    const stopResize = wireResize(parts, editor, commit, draw);
    const closeAlign = wireAlign(parts, editor, commit);
    return {
      dom: parts.wrapper,
      update(next) {
        // For another type of node, false makes the editor build a new view instead of reusing
        // this one.
        if (next.type !== node.type) return false;
        node = next;
        draw();
        return true;
      },
      // The view changes its own styles, classes and picture address. The editor would otherwise
      // take these for edits of the document and read the node again.
      ignoreMutation: () => true,
      stopEvent: ({ target }) => target instanceof Element && target.closest(`.${CONTROL_CLASS}`) !== null,
      destroy() {
        stopResize();
        closeAlign();
      },
    };
  };
}

/**
 * While the handle is dragged, only the frame changes. The body changes once, when the handle is released. Returns the
 * function that cancels a drag.
 */
function wireResize(
  { wrapper, frame, bars }: ImageParts,
  editor: Editor,
  commit: Commit,
  redraw: () => void,
): () => void {
  const stops = (['left', 'right'] as const).map((side) => {
    const drag = createDragValue({
      from: () => Math.round(frame.getBoundingClientRect().width),
      // The wrapper is as wide as the line. Its parent would include the editor's margin.
      move(from, { x }) {
        // The left bar grows the picture when it moves left: from 300, an `x` of -40 gives 340.
        // The width of the line is the limit, or four times the starting width while the wrapper
        // measures 0.
        const width = widthFromDrag(from, x, side, MIN_WIDTH, wrapper.clientWidth || from * 4);
        return width === from ? null : width;
      },
      commit: (width) => commit({ width }),
    });
    drag.store.subscribe(({ dragging }) => {
      wrapper.classList.toggle('is-resizing', dragging !== null);
      // Once there is no dragged width, the frame takes its width from the node again, so one that
      // was not committed does not stay on screen.
      if (dragging === null) redraw();
      else frame.style.width = `${dragging}px`;
    });
    bars[side].addEventListener('pointerdown', (press) => {
      if (!editor.isEditable || press.button !== 0) return;
      press.stopPropagation();
      drag.start(press);
    });
    return drag.dispose;
  });
  return () => stops.forEach((stop) => stop());
}

/** Returns a function that closes the popover and removes its listeners from the page. */
function wireAlign(
  { frame, alignButton, popover, options }: ImageParts,
  editor: Editor,
  commit: Commit,
): () => void {
  function setOpen(isOpen: boolean): void {
    popover.hidden = !isOpen;
    alignButton.ariaExpanded = String(isOpen);
    // Listening in the capture phase also catches presses whose propagation is stopped further
    // down, such as those on the bars of another picture.
    if (isOpen) document.addEventListener('pointerdown', closeFromOutside, true);
    else document.removeEventListener('pointerdown', closeFromOutside, true);
  }

  function closeFromOutside({ target }: PointerEvent): void {
    if (!(target instanceof Node && frame.contains(target))) setOpen(false);
  }

  alignButton.addEventListener('click', (event) => {
    consumeEvent(event);
    if (editor.isEditable) setOpen(popover.hidden !== false);
  });
  for (const option of options) {
    option.addEventListener('click', (event) => {
      consumeEvent(event);
      setOpen(false);
      commit({ align: toImageAlign(option.dataset.align) });
    });
  }
  return () => setOpen(false);
}

function consumeEvent(event: Event): void {
  event.preventDefault();
  event.stopPropagation();
}
