import type { Editor, NodeViewRenderer } from '@tiptap/core';
import type { PictureSource } from './draw-latest-src';
import { toImageAlign, widthFromDrag, type ImageAlign, type ImageSide } from './image-block-rules';
import { buildParts, CONTROL_CLASS, drawParts, type ImageParts } from './image-parts';

const MIN_WIDTH = 80;

type Commit = (patch: { width: number } | { align: ImageAlign }) => void;

export function imageBlockView(pictureSource: PictureSource): NodeViewRenderer {
  return ({ node: first, editor, getPos }) => {
    let node = first;
    const parts = buildParts();
    const draw = () => drawParts(parts, node.attrs, pictureSource);

    const commit: Commit = (patch) => {
      const pos = getPos();
      if (pos === undefined || !editor.isEditable) return;
      // The picture stays selected if an attribute is changed, but not if the node is replaced.
      const { tr } = editor.state;
      for (const [name, value] of Object.entries(patch)) tr.setNodeAttribute(pos, name, value);
      editor.view.dispatch(tr);
    };

    draw();
    wireResize(parts, editor, commit, draw);
    return {
      dom: parts.wrapper,
      update(next) {
        if (next.type !== node.type) return false;
        node = next;
        draw();
        return true;
      },
      ignoreMutation: () => true,
      stopEvent: ({ target }) => target instanceof Element && target.closest(`.${CONTROL_CLASS}`) !== null,
      destroy: wireAlign(parts, editor, commit),
    };
  };
}

/** While the handle is dragged, only the frame changes. The body changes once, when the handle is released. */
function wireResize(
  { wrapper, frame, bars }: ImageParts,
  editor: Editor,
  commit: Commit,
  redraw: () => void,
): void {
  function resize(press: PointerEvent, side: ImageSide): void {
    if (!editor.isEditable || press.button !== 0) return;
    consumeEvent(press);
    const bar = bars[side];
    const startWidth = Math.round(frame.getBoundingClientRect().width);
    // The wrapper is as wide as the line. Its parent would include the editor's margin.
    const most = wrapper.clientWidth || startWidth * 4;
    let width = startWidth;

    const drag = new AbortController();
    const follow = (move: PointerEvent) => {
      width = widthFromDrag(startWidth, move.clientX - press.clientX, side, MIN_WIDTH, most);
      frame.style.width = `${width}px`;
    };
    const end = () => {
      drag.abort();
      wrapper.classList.remove('is-resizing');
      if (width !== startWidth) commit({ width });
      redraw();
    };
    bar.setPointerCapture(press.pointerId);
    wrapper.classList.add('is-resizing');
    bar.addEventListener('pointermove', follow, { signal: drag.signal });
    bar.addEventListener('pointerup', end, { signal: drag.signal });
    bar.addEventListener('pointercancel', end, { signal: drag.signal });
  }

  bars.left.addEventListener('pointerdown', (press) => resize(press, 'left'));
  bars.right.addEventListener('pointerdown', (press) => resize(press, 'right'));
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
