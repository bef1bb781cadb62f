/*
 * Turns a finger press on the button beside a block into a drag of that block. The handlers are
 * created once and read the current options at each press, while `held` ties the running press to
 * its pointer id. Moves, release and cancel count only if they come from that pointer, and the
 * line that the press draws comes back to the component as `dropLine`.
 */
import type { Editor, Range } from '@tiptap/core';
import { isFingerLike, type PointerKind } from '@velmora/core/web/pointer/pointer-kind';
import {
  beginTouchPress,
  type TouchDragHost,
  type TouchPress,
} from '@velmora/editor/content-editor/drag/touch-block-drag';
import type { DropLineBox } from '@velmora/editor/content-editor/drag/touch-block-drop';
import { useLatest } from '@velmora/hooks/shared/use-latest';
import { type MouseEvent, type PointerEvent, useEffect, useMemo, useState } from 'react';
import { useIsTouch } from '../use-pointer-kind';

export interface TouchBlockDragOptions {
  editor: Editor | null;
  chip: { chipTarget(): Range | null };
  pointerKind: PointerKind;
  /** The element in which the line for the drop position is shown. */
  host: Element | null;
  dragHost?: TouchDragHost | null;
}

/** Lets blocks be dragged by touch. `chipProps` are for the button beside the block. */
export function useTouchBlockDrag(options: TouchBlockDragOptions) {
  const { read: latest } = useLatest(options);
  const [dropLine, setDropLine] = useState<DropLineBox | null>(null);
  // Kept in state, so that a render in the middle of a drag, such as one for a new line, does not
  // lose the press.
  const [{ handlers, end }] = useState(() => createChipPresses(latest, setDropLine));
  const isTouch = useIsTouch(options.pointerKind);
  useEffect(() => end, [end]);

  return { chipProps: useMemo(() => ({ ...handlers, draggable: !isTouch }), [handlers, isTouch]), dropLine };
}

function createChipPresses(
  latest: () => TouchBlockDragOptions,
  drawLine: (line: DropLineBox | null) => void,
) {
  let held: { pointerId: number; press: TouchPress } | null = null;
  let clickEndsDrag = false;

  const end = () => held?.press.end();
  const pressOf = ({ pointerId }: PointerEvent) => (held?.pointerId === pointerId ? held.press : null);
  const pointOf = ({ clientX, clientY }: PointerEvent) => ({ x: clientX, y: clientY });

  const handlers = {
    // React's touch listeners are passive, so they could not prevent the page from scrolling during a drag.
    ref(button: HTMLElement | null) {
      const holdStill = (event: TouchEvent) => held?.press.isDragging() && event.preventDefault();
      button?.addEventListener('touchmove', holdStill, { passive: false });
      return () => button?.removeEventListener('touchmove', holdStill);
    },

    onPointerDown(event: PointerEvent) {
      clickEndsDrag = false;
      const { editor, chip, pointerKind, host, dragHost } = latest();
      if (!editor || !isFingerLike(event.pointerType) || !pointerKind.isTouch()) return;
      const carried = chip.chipTarget();
      if (!carried) return;

      // An older press ends before the new one is stored, because its `onEnd` clears `held` and
      // could wipe the new entry.
      end();
      // The editor keeps the focus, so that an on-screen keyboard stays open.
      event.preventDefault();
      const onEnd = () => (held = null);
      const press = beginTouchPress({
        editor,
        carried,
        start: pointOf(event),
        host,
        dragHost,
        drawLine,
        onEnd,
      });
      held = { pointerId: event.pointerId, press };
      // With the pointer captured, moves and the release still reach the button after the finger
      // has left it.
      event.currentTarget.setPointerCapture(event.pointerId);
    },

    onPointerMove: (event: PointerEvent) => pressOf(event)?.move(pointOf(event)),

    onPointerUp(event: PointerEvent) {
      const press = pressOf(event);
      if (!press) return;
      // Asked before the release, while the press can still tell a drag from a tap.
      clickEndsDrag = press.isDragging();
      press.release(pointOf(event));
    },

    onPointerCancel: (event: PointerEvent) => pressOf(event)?.end(),

    onClickCapture(event: MouseEvent) {
      // The click after a drag is stopped in the capture phase, so the button's own click handler
      // does not run.
      if (clickEndsDrag) event.stopPropagation();
      clickEndsDrag = false;
    },
  };

  return { handlers, end };
}
