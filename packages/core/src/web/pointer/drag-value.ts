import { createStore, type StoreApi } from 'zustand/vanilla';
import { followPointer, type PointerPress } from './follow-pointer';

export interface DragValueOptions<Value> {
  /** Returns the value at the start of a drag. */
  from: () => Value;
  /**
   * Returns the new value from the one at the start and the distance that the pointer has moved. Null if there is none.
   */
  move: (from: Value, offset: { x: number; y: number }) => Value | null;
  /** Called once at the end of the drag. */
  commit: (value: Value) => void;
}

export interface DragValue<Value> {
  /** `dragging` is the current value during a drag, and null otherwise. */
  store: StoreApi<{ dragging: Value | null }>;
  start(event: DragValuePress): void;
  /** Cancels the drag. */
  dispose(): void;
}

export type DragValuePress = PointerPress &
  Pick<PointerEvent, 'button' | 'clientX' | 'clientY' | 'preventDefault'>;

/** Changes a value by dragging. It is saved once, at the end of the drag. */
export function createDragValue<Value>(
  options: DragValueOptions<Value>,
  target?: EventTarget,
): DragValue<Value> {
  const store = createStore<{ dragging: Value | null }>(() => ({ dragging: null }));
  let stopListening = () => {};

  function stop() {
    stopListening();
    stopListening = () => {};
    if (store.getState().dragging !== null) store.setState({ dragging: null });
  }

  return {
    store,
    start(press) {
      if (press.button !== 0) return;
      press.preventDefault();
      stop();

      const from = options.from();
      stopListening = followPointer(
        press,
        {
          // Always calculated from the start of the drag, so that rounding errors do not add up.
          onMove({ clientX, clientY }) {
            const offset = { x: clientX - press.clientX, y: clientY - press.clientY };
            store.setState({ dragging: options.move(from, offset) });
          },
          onRelease() {
            const { dragging } = store.getState();
            stop();
            if (dragging !== null) options.commit(dragging);
          },
          onCancel: stop,
        },
        target,
      );
    },
    dispose: stop,
  };
}
