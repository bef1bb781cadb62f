import type { Editor, EditorEvents } from '@tiptap/core';
import { Selection, type SelectionBookmark } from '@tiptap/pm/state';
import { listenToPageKeys } from '@velmora/core/web/keyboard/page-keys';
import { changeMapping } from '../change-mapping';
import { edgeScroll } from '../edge-scroll';
import { scrollableAncestor } from '../scroll-panes';
import { type Point, pressIsInMargin } from './drag-start-area';
import { docPosAtRow, selectBlocksBetween, trySelection } from './select-blocks';

/** In pixels from the top left corner of the editor's root. */
export interface DrawnBox {
  visible: boolean;
  left: number;
  top: number;
  width: number;
  height: number;
}

export const HIDDEN_BOX: DrawnBox = { visible: false, left: 0, top: 0, width: 0, height: 0 };

export interface DragBoxOptions {
  editor: Editor;
  root: HTMLElement;
  isEditing(): boolean;
  isTouch(): boolean;
  draw(box: DrawnBox): void;
}

interface Press {
  start: Point;
  /**
   * The start of the drag relative to the root's corner, so that the rectangle still begins there when the page is
   * scrolled.
   */
  origin: Point;
  pointer: Point;
  dragging: boolean;
  selectionBefore: SelectionBookmark;
  listening: AbortController;
}

/** A press on one of these elements has an effect of its own, and never starts a selection. */
const OWN_PRESSES =
  '[data-editor-line-handle], .editor-line-handle, input, textarea, button, select, a, label';
const DRAG_SLOP_PX = 4;

/** If a drag begins next to the text, draws a rectangle and selects whole blocks. Returns the function that ends it. */
export function followDragBox(options: DragBoxOptions): () => void {
  const { editor, root, draw } = options;
  const scroll = edgeScroll({ onStep: followPointer });
  let press: Press | null = null;
  // Kept after the drag, because a click with Shift extends the selection from the same place.
  let anchor: number | null = null;

  function onPress(event: MouseEvent): void {
    if (!pressStartsBox(event, options)) return;
    event.preventDefault();
    endPress();

    const start = pointOf(event);
    const listening = new AbortController();
    const selectionBefore = editor.state.selection.getBookmark();
    press = { start, origin: fromRoot(start), pointer: start, dragging: false, selectionBefore, listening };
    anchor = anchorFor(event.shiftKey, anchor, docPosAtRow(editor, start.y));

    const { signal } = listening;
    document.addEventListener('mousemove', onMove, { signal });
    document.addEventListener('mouseup', (released) => release(pointOf(released)), { signal });
    listenToPageKeys('keydown', onKey, { within: 'everywhere', signal, capture: true });
  }

  function onMove(event: MouseEvent): void {
    // The block handle positions itself with simulated mouse moves, which must be ignored here.
    if (!press || !event.isTrusted) return;
    // The mouse button was released outside the window.
    if ((event.buttons & 1) === 0) return release(press.start);

    press.pointer = pointOf(event);
    scroll.pointAt(event.clientY);
    if (!press.dragging) {
      if (!isRealDrag(event.clientX - press.start.x, event.clientY - press.start.y)) return;
      press.dragging = true;
      scroll.start(scrollableAncestor(root));
    }
    event.preventDefault();
    followPointer();
  }

  function followPointer(): void {
    if (!press) return;
    if (anchor !== null) selectBlocksBetween(editor, anchor, press.pointer.y);
    draw({ visible: true, ...boxBetween(press.origin, fromRoot(press.pointer)) });
  }

  function release({ x, y }: Point): void {
    const wasDrag = press?.dragging;
    endPress();
    if (!wasDrag)
      trySelection(editor, () => Selection.near(editor.state.doc.resolve(docPosAtRow(editor, y, x))));
    editor.view.focus();
  }

  function onKey(event: KeyboardEvent): void {
    if (event.key !== 'Escape' || !press) return;
    event.preventDefault();
    event.stopPropagation();
    const { dragging, selectionBefore } = press;
    if (dragging) trySelection(editor, () => selectionBefore.resolve(editor.state.doc));
    endPress();
  }

  function endPress(): void {
    if (!press) return;
    scroll.stop();
    press.listening.abort();
    press = null;
    draw(HIDDEN_BOX);
  }

  function onTransaction({ transaction, appendedTransactions }: EditorEvents['transaction']): void {
    if (anchor === null) return;
    for (const change of [transaction, ...appendedTransactions].filter(({ docChanged }) => docChanged)) {
      const mapping = changeMapping(change);
      anchor = mapping.map(anchor);
      if (press) press.selectionBefore = press.selectionBefore.map(mapping);
    }
  }

  function fromRoot({ x, y }: Point): Point {
    const { left, top } = root.getBoundingClientRect();
    return { x: x - left, y: y - top };
  }

  document.addEventListener('mousedown', onPress, true);
  editor.on('transaction', onTransaction);
  return () => {
    document.removeEventListener('mousedown', onPress, true);
    editor.off('transaction', onTransaction);
    endPress();
  };
}

function pressStartsBox(event: MouseEvent, { editor, root, isEditing, isTouch }: DragBoxOptions): boolean {
  const { target } = event;
  if (!isEditing() || isTouch() || editor.isDestroyed || event.button !== 0) return false;
  if (!(target instanceof Element) || target.closest(OWN_PRESSES)) return false;
  return pressIsInMargin(pointOf(event), target, editor.view.dom, root);
}

const pointOf = ({ clientX, clientY }: MouseEvent): Point => ({ x: clientX, y: clientY });

const isRealDrag = (movedX: number, movedY: number) => Math.hypot(movedX, movedY) > DRAG_SLOP_PX;

const anchorFor = (withShift: boolean, held: number | null, pressed: number) =>
  withShift ? (held ?? pressed) : pressed;

const boxBetween = (one: Point, other: Point) => ({
  left: Math.min(one.x, other.x),
  top: Math.min(one.y, other.y),
  width: Math.abs(one.x - other.x),
  height: Math.abs(one.y - other.y),
});
