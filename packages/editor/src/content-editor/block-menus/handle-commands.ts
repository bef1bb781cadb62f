import type { Editor } from '@tiptap/core';

export interface Point {
  x: number;
  y: number;
}

/** Returns a point of the viewport just inside the top left corner of the block at `pos`. */
export function cornerOf({ view }: Editor, pos: number): Point | null {
  const block = view.nodeDOM(pos);
  if (!(block instanceof Element)) return null;
  const { left, top, height } = block.getBoundingClientRect();
  return { x: left + 1, y: top + Math.min(8, height / 4) };
}

/**
 * Moves Tiptap's drag handle to a block. That is only possible with a simulated mouse move, and takes effect in the
 * next frame.
 */
export function pointHandleAt({ view }: Editor, { x, y }: Point): void {
  view.dom.dispatchEvent(new MouseEvent('mousemove', { clientX: x, clientY: y }));
}

/** A locked handle neither follows the pointer nor disappears when a key is pressed. */
export function lockHandle({ view }: Editor, locked: boolean): void {
  view.dispatch(view.state.tr.setMeta('lockDragHandle', locked));
}

/** Hides and unlocks the handle, and clears its block. */
export function hideHandle({ view }: Editor): void {
  view.dispatch(view.state.tr.setMeta('hideDragHandle', true));
}
