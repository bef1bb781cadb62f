import { createStore, type StoreApi } from 'zustand/vanilla';

export interface DragValueOptions<Value> {
  /** The value when a drag begins. */
  from: () => Value;
  /** The value wanted now, from the value at the press and the pointer's way since; null for none. */
  move: (from: Value, offset: { x: number; y: number }) => Value | null;
  /** Told once, on release. */
  commit: (value: Value) => void;
}

export interface DragValue<Value> {
  /** `dragging` is the value wanted now, null while no drag goes on. */
  store: StoreApi<{ dragging: Value | null }>;
  start(event: DragValuePress): void;
  /** Calls off a drag that goes on. */
  dispose(): void;
}

export type DragValuePress = Pick<PointerEvent, 'button' | 'clientX' | 'clientY' | 'preventDefault'>;

/** Lets a pointer drag set a value, which is written down once, on release. */
export function createDragValue<Value>(
  options: DragValueOptions<Value>,
  // The drag goes on outside the control.
  target: EventTarget = window,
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
      // Worked out from the press each time, so that no rounding adds up.
      const onMove = (event: Event) => {
        const { clientX, clientY } = event as PointerEvent;
        const offset = { x: clientX - press.clientX, y: clientY - press.clientY };
        store.setState({ dragging: options.move(from, offset) });
      };
      const onRelease = () => {
        const { dragging } = store.getState();
        stop();
        if (dragging !== null) options.commit(dragging);
      };

      target.addEventListener('pointermove', onMove);
      target.addEventListener('pointerup', onRelease);
      target.addEventListener('pointercancel', stop);
      stopListening = () => {
        target.removeEventListener('pointermove', onMove);
        target.removeEventListener('pointerup', onRelease);
        target.removeEventListener('pointercancel', stop);
      };
    },
    dispose: stop,
  };
}
