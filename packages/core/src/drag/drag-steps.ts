import { type DragListStore, holdsDrag } from './drag-list';

/**
 * The type under which a drag carries the row's number. A browser starts no drag without data, and plain text could be
 * dropped into a text box.
 */
export const DRAG_TYPE = 'application/x-velmora-drag-index';

/** The way in which the rows run: "y" from top to bottom, "x" from left to right. */
export type DragAxis = 'x' | 'y';

export interface DragOptions {
  axis?: DragAxis;
  /** The list lies in another sortable one, which must not hear the events that this one takes. */
  nested?: boolean;
  /** Told of every drop, also of one that moves nothing: `movedItems` tells them apart. */
  onDrop: (owner: unknown, from: number, to: number) => void;
}

export interface Box {
  left: number;
  top: number;
  width: number;
  height: number;
}

/** What the steps use of the page's drag events, and of the screens' own. */
export interface DragStepEvent {
  clientX: number;
  clientY: number;
  dataTransfer: Pick<DataTransfer, 'setData' | 'effectAllowed' | 'dropEffect'> | null;
  preventDefault(): void;
  stopPropagation(): void;
}

export interface DragSteps {
  start(event: DragStepEvent, owner: unknown, index: number): void;
  /** `axis` is for a row whose neighbours run another way than the list. */
  over(event: DragStepEvent, owner: unknown, index: number, boxOf: () => Box, axis?: DragAxis): void;
  /** Over the free room after the last row. */
  overEnd(event: DragStepEvent, owner: unknown, length: number): void;
  /** Over the gap between two rows. A drop is allowed there, and its place stays as the last row set it. */
  overGap(event: DragStepEvent, owner: unknown): void;
  drop(event: DragStepEvent, owner: unknown): void;
  end(): void;
}

/** Binds the page's drag events to a drag list, with the options as they are when an event arrives. */
export function dragSteps(list: DragListStore, options: () => DragOptions): DragSteps {
  const keep = (event: DragStepEvent) => {
    if (options().nested) event.stopPropagation();
  };

  // An event of another list's drag is left alone: the page then refuses a drop here.
  const takeOver = (event: DragStepEvent, owner: unknown) => {
    if (!holdsDrag(list.getState(), owner)) return false;
    event.preventDefault();
    keep(event);
    if (event.dataTransfer) event.dataTransfer.dropEffect = 'move';
    return true;
  };

  return {
    start(event, owner, index) {
      list.start(owner, index);
      if (event.dataTransfer) {
        event.dataTransfer.setData(DRAG_TYPE, String(index));
        event.dataTransfer.effectAllowed = 'move';
      }
      keep(event);
    },
    over(event, owner, index, boxOf, axis = options().axis ?? 'y') {
      if (!takeOver(event, owner)) return;
      list.over(owner, index, dropLandsAfter(axis, { x: event.clientX, y: event.clientY }, boxOf()));
    },
    overEnd(event, owner, length) {
      if (takeOver(event, owner)) list.overEnd(owner, length);
    },
    overGap(event, owner) {
      takeOver(event, owner);
    },
    drop(event, owner) {
      if (!holdsDrag(list.getState(), owner)) return;
      event.preventDefault();
      keep(event);
      const move = list.drop(owner);
      if (move) options().onDrop(owner, move.from, move.to);
    },
    end: () => list.end(),
  };
}

/** Past the row's middle the drop lands after it, on the middle still before. */
export function dropLandsAfter(axis: DragAxis, pointer: { x: number; y: number }, box: Box): boolean {
  return axis === 'x' ? pointer.x - box.left > box.width / 2 : pointer.y - box.top > box.height / 2;
}
