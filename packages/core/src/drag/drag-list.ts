import { createStore, type StoreApi } from 'zustand/vanilla';

/** The name and the tooltip of a row's drag grip. */
export const DRAG_TO_SORT_WORDS = '拖曳來排序';

/**
 * The state of a drag that sorts a list. The list itself stays unchanged until the drop, so its rows keep their keys.
 */
export interface DragListState {
  /** The list in which the drag began, when one store serves several lists. Compared by identity. */
  owner: unknown;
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
  start(owner: unknown, index: number): void;
  over(owner: unknown, index: number, after: boolean): void;
  overEnd(owner: unknown, length: number): void;
  /** Returns the move and ends the drag. Returns null if no row of this list is being dragged. */
  drop(owner: unknown): { from: number; to: number } | null;
  /** Call this when the list has changed during a drag. `placeNow` returns the new index of a row, or -1. */
  follow(placeNow: (index: number) => number): void;
  end(): void;
}

const IDLE: DragListState = { owner: null, from: null, to: null, hovered: null };

export function createDragList(): DragListStore {
  const store = createStore<DragListState>(() => IDLE);

  // Drag-over events repeat while the pointer rests, so listeners are notified only of changes.
  function setDropPlace(owner: unknown, to: number, hovered: number | null) {
    const state = store.getState();
    if (!holdsDrag(state, owner) || (state.to === to && state.hovered === hovered)) return;
    store.setState({ to, hovered });
  }

  return {
    ...store,
    start: (owner, index) => store.setState({ owner, from: index, to: index, hovered: null }),
    over: (owner, index, after) => setDropPlace(owner, after ? index + 1 : index, index),
    overEnd: (owner, length) => setDropPlace(owner, length, null),
    drop(owner) {
      const state = store.getState();
      const { from, to } = state;
      if (!holdsDrag(state, owner) || from === null || to === null) return null;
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

/**
 * Whether a row of this list is being dragged. Checks `from` too, because `owner` is undefined both without a drag and
 * for a list that passes no owner.
 */
export function holdsDrag(state: DragListState, owner: unknown): boolean {
  return state.from !== null && state.owner === owner;
}

export function isDragging(state: DragListState, owner: unknown, index: number): boolean {
  return holdsDrag(state, owner) && state.from === index;
}

/** Whether a drop lands before this row. */
export function isDropTarget(state: DragListState, owner: unknown, index: number): boolean {
  return holdsDrag(state, owner) && state.to === index;
}

/** Whether this is the last row, and a drop lands after it. */
export function isDropLast(state: DragListState, owner: unknown, index: number, length: number): boolean {
  return holdsDrag(state, owner) && index === length - 1 && state.to === length;
}

export type DropSide = 'before' | 'after';

/** The side of the row under the pointer on which a drop lands. */
export function dropSideOf(state: DragListState, owner: unknown, index: number): DropSide | null {
  if (!holdsDrag(state, owner) || state.hovered !== index) return null;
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
