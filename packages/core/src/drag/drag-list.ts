import { createStore, type StoreApi } from 'zustand/vanilla';

/** The name and the tooltip of a row's drag grip. */
export const DRAG_TO_SORT_WORDS = '拖曳來排序';

/**
 * The state of a drag that sorts a list. The list itself stays unchanged until the drop, so its rows keep their keys.
 */
export interface DragListState {
  /** The index of the dragged row. Null while nothing is dragged. */
  from: number | null;
  /**
   * Where a drop lands: a gap between rows, from 0 to the list's length, counted with the dragged row still in
   * its place.
   */
  to: number | null;
  /** The row under the pointer; null past the end of the list. */
  hovered: number | null;
}

export interface DragListStore extends StoreApi<DragListState> {
  start(index: number): void;
  over(index: number, after: boolean): void;
  overEnd(length: number): void;
  /** Returns the move and ends the drag. Returns null if no row of this list is being dragged. */
  drop(): { from: number; to: number } | null;
  /** Call this when the list has changed during a drag. `placeNow` returns the new index of a row, or -1. */
  follow(placeNow: (index: number) => number): void;
  end(): void;
}

const IDLE: DragListState = { from: null, to: null, hovered: null };

export function createDragList(): DragListStore {
  const store = createStore<DragListState>(() => IDLE);

  // Drag-over events repeat while the pointer rests, so listeners are notified only of changes.
  function setDropPlace(to: number, hovered: number | null) {
    const state = store.getState();
    if (state.from === null || (state.to === to && state.hovered === hovered)) return;
    store.setState({ to, hovered });
  }

  return {
    ...store,
    start: (index) => store.setState({ from: index, to: index, hovered: null }),
    over: (index, after) => setDropPlace(after ? index + 1 : index, index),
    overEnd: (length) => setDropPlace(length, null),
    drop() {
      const { from, to } = store.getState();
      if (from === null || to === null) return null;
      store.setState(IDLE);
      return { from, to };
    },
    follow(placeNow) {
      const { from } = store.getState();
      if (from === null) return;
      const place = placeNow(from);
      if (place < 0) store.setState(IDLE);
      // The next drag-over event sets anew where a drop lands.
      else if (place !== from) store.setState({ from: place, to: place, hovered: null });
    },
    end() {
      if (store.getState().from !== null) store.setState(IDLE);
    },
  };
}

export const isDragging = (state: DragListState, index: number): boolean => state.from === index;

/** Whether a drop lands before this row. */
export const isDropTarget = (state: DragListState, index: number): boolean => state.to === index;

/** Whether this is the last row, and a drop lands after it. */
export const isDropLast = (state: DragListState, index: number, length: number): boolean =>
  index === length - 1 && state.to === length;

export type DropSide = 'before' | 'after';

/** The side of the row under the pointer on which a drop lands. */
export function dropSideOf(state: DragListState, index: number): DropSide | null {
  if (state.hovered !== index) return null;
  return state.to === index ? 'before' : 'after';
}

/** The list after the move, or null when nothing moves. */
export function movedItems<Item>(
  items: readonly Item[],
  from: number | null,
  to: number | null,
): Item[] | null {
  if (from === null || to === null || to === from || to === from + 1) return null;
  if (from < 0 || from >= items.length || to < 0 || to > items.length) return null;
  const moved = [...items];
  const [item] = moved.splice(from, 1);
  moved.splice(to > from ? to - 1 : to, 0, item!);
  return moved;
}
