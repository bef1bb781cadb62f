import type { Editor, EditorEvents, Range } from '@tiptap/core';
import { systemTimers, type Timers } from '@velmora/core/time/timers';
import { carryBlocks } from '../carry-blocks';
import { BLOCK_DRAG_SPEED, edgeScroll } from '../edge-scroll';
import { dragScroller, scrollableAncestor } from '../scroll-panes';
import type { Point } from './drag-start-area';
import { dropLineBox, type DropLineBox, touchBlockDrop, touchDropTarget } from './touch-block-drop';

export const TOUCH_DRAG_HOLD_MS = 400;
const TOUCH_HOLD_SLOP_PX = 10;

/**
 * A host that scrolls the editor in its own way. During a drag it must not follow the finger, but scroll when the
 * finger is near its edges.
 */
export interface TouchDragHost {
  dragging(isDragging: boolean): void;
  fingerAt(clientY: number): void;
  onScrolled(listener: (pixels: number) => void): () => void;
}

export interface TouchPressOptions {
  editor: Editor;
  carried: Range;
  start: Point;
  /** The element in which the drop line is drawn. */
  host: Element | null;
  dragHost?: TouchDragHost | null;
  drawLine(line: DropLineBox | null): void;
  onEnd(): void;
  timers?: Pick<Timers, 'now' | 'after'>;
}

export interface TouchPress {
  isDragging(): boolean;
  move(point: Point): void;
  /** Ends the touch, and drops the blocks if it has become a drag. */
  release(point: Point): void;
  end(): void;
}

/**
 * Handles one finger on the block handle. If it is held still, the blocks are picked up, because browsers start no
 * drag for a finger.
 */
export function beginTouchPress(options: TouchPressOptions): TouchPress {
  const { editor, start, host, dragHost, drawLine, timers = systemTimers } = options;
  const pressedAt = timers.now();
  const scroll = edgeScroll({ max: BLOCK_DRAG_SPEED, onStep: followFinger });
  let { carried } = options;
  let finger = start;
  let phase: 'holding' | 'dragging' | 'ended' = 'holding';

  const positionAt = ({ x, y }: Point) => editor.view.posAtCoords({ left: x, top: y })?.pos ?? -1;

  function startDrag(): void {
    if (phase !== 'holding') return;
    phase = 'dragging';
    scroll.start(dragHost ? scrollableAncestor(editor.view.dom) : dragScroller(editor.view.dom));
    dragHost?.dragging(true);
    carryTo(finger);
  }

  function carryTo({ y }: Point): void {
    scroll.pointAt(y);
    dragHost?.fingerAt(y);
    followFinger();
  }

  function followFinger(): void {
    if (phase !== 'dragging' || !host) return;
    const target = touchDropTarget(editor.state, carried, positionAt(finger));
    drawLine(target === null ? null : dropLineBox(editor.view, target, host));
  }

  /** Another person may write during the drag. If the range were not adjusted, the drop would split text. */
  function followChanges({ transaction, appendedTransactions }: EditorEvents['transaction']): void {
    const followed = carryBlocks(carried, [transaction, ...appendedTransactions]);
    if (followed) carried = followed;
    else end();
  }

  function end(): void {
    if (phase === 'ended') return;
    if (phase === 'dragging') dragHost?.dragging(false);
    phase = 'ended';
    for (const stop of stops) stop?.();
    drawLine(null);
    options.onEnd();
  }

  editor.on('transaction', followChanges);
  const stops = [
    () => editor.off('transaction', followChanges),
    scroll.stop,
    timers.after(TOUCH_DRAG_HOLD_MS, startDrag),
    preventContextMenu(),
    dragHost?.onScrolled((pixels) => {
      if (phase !== 'dragging') return;
      finger = { x: finger.x, y: finger.y + pixels };
      followFinger();
    }),
  ];

  return {
    isDragging: () => phase === 'dragging',
    move(point) {
      finger = point;
      if (phase === 'dragging') return carryTo(point);
      const outcome = touchHoldOutcome(
        timers.now() - pressedAt,
        Math.hypot(point.x - start.x, point.y - start.y),
      );
      if (outcome === 'drag') startDrag();
      else if (outcome === 'scroll') end();
    },
    release(point) {
      const drop = phase === 'dragging' && touchBlockDrop(editor.state, carried, positionAt(point));
      end();
      if (drop) editor.view.dispatch(drop);
    },
    end,
  };
}

function touchHoldOutcome(heldMs: number, movedPx: number): 'drag' | 'scroll' | 'wait' {
  if (heldMs >= TOUCH_DRAG_HOLD_MS) return 'drag';
  return movedPx > TOUCH_HOLD_SLOP_PX ? 'scroll' : 'wait';
}

/**
 * A long press also opens the browser's context menu. That happens just when the blocks are picked up, and would end
 * the drag.
 */
function preventContextMenu(): () => void {
  const prevent = (event: Event) => event.preventDefault();
  document.addEventListener('contextmenu', prevent);
  return () => document.removeEventListener('contextmenu', prevent);
}
