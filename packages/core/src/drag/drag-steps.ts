import type { DragListStore } from './drag-list';

/**
 * The type under which a drag carries the row's index. Some browsers start no drag without data, and plain text could
 * be dropped into a text box.
 */
export const DRAG_TYPE = 'application/x-velmora-drag-index';

/** The direction in which the rows run: "y" from top to bottom, "x" from left to right. */
export type DragAxis = 'x' | 'y';

export interface DragOptions {
  axis?: DragAxis;
  /** Set if the list lies inside another sortable list. Its events are then kept from the outer list. */
  nested?: boolean;
  /** Called at every drop, even if nothing moves. `movedItems` returns null in that case. */
  onDrop: (from: number, to: number) => void;
}

export interface Box {
  left: number;
  top: number;
  width: number;
  height: number;
}

/** The part of a drag event that is used here. Both the browser's events and React's have it. */
export interface DragStepEvent {
  clientX: number;
  clientY: number;
  dataTransfer: Pick<DataTransfer, 'setData' | 'effectAllowed' | 'dropEffect'> | null;
  preventDefault(): void;
  stopPropagation(): void;
}

export interface DragSteps {
  start(event: DragStepEvent, index: number): void;
  /** Set `axis` for a row whose neighbours run in another direction than the list. */
  over(event: DragStepEvent, index: number, boxOf: () => Box, axis?: DragAxis): void;
  /** The pointer is over the free space after the last row. */
  overEnd(event: DragStepEvent, length: number): void;
  /** The pointer is over the gap between two rows. A drop lands where the last hovered row has set it. */
  overGap(event: DragStepEvent): void;
  drop(event: DragStepEvent): void;
  end(): void;
}

/** Translates the browser's drag events into changes of a drag list. The options are read anew at each event. */
export function dragSteps(list: DragListStore, options: () => DragOptions): DragSteps {
  const keepFromOuterList = (event: DragStepEvent) => {
    if (options().nested) event.stopPropagation();
  };

  // Events of another list's drag are ignored, and the browser then refuses a drop here.
  const acceptDrag = (event: DragStepEvent) => {
    if (list.getState().from === null) return false;
    event.preventDefault();
    keepFromOuterList(event);
    if (event.dataTransfer) event.dataTransfer.dropEffect = 'move';
    return true;
  };

  return {
    start(event, index) {
      list.start(index);
      if (event.dataTransfer) {
        event.dataTransfer.setData(DRAG_TYPE, String(index));
        event.dataTransfer.effectAllowed = 'move';
      }
      keepFromOuterList(event);
    },
    over(event, index, boxOf, axis = options().axis ?? 'y') {
      if (!acceptDrag(event)) return;
      list.over(index, dropLandsAfter(axis, { x: event.clientX, y: event.clientY }, boxOf()));
    },
    overEnd(event, length) {
      if (acceptDrag(event)) list.overEnd(length);
    },
    overGap(event) {
      acceptDrag(event);
    },
    drop(event) {
      const move = list.drop();
      if (!move) return;
      event.preventDefault();
      keepFromOuterList(event);
      options().onDrop(move.from, move.to);
    },
    end: () => list.end(),
  };
}

/** Whether the pointer is past the middle of the row. On the middle itself, the drop still lands before the row. */
export function dropLandsAfter(axis: DragAxis, pointer: { x: number; y: number }, box: Box): boolean {
  return axis === 'x' ? pointer.x - box.left > box.width / 2 : pointer.y - box.top > box.height / 2;
}
