import { escapeCapture } from '@velmora/core/web/keyboard/escape-key';
import { listenToPageKeys } from '@velmora/core/web/keyboard/page-keys';
import { followPointer, type PointerPress } from '@velmora/core/web/pointer/follow-pointer';
import { createStore, type StoreApi } from 'zustand/vanilla';

/** Data of a node that is dragged into a field. */
export interface DragPiece {
  /** The Expression that reads the data, in double braces: `{{ $json.name }}`. */
  text: string;
  /** The label under the pointer. */
  label: string;
}

/** Both texts are empty while nothing is dragged. */
export interface FieldDrag extends DragPiece {
  /** The position of the pointer in the window. Only the label reads it, so that a move renders no field again. */
  at: { x: number; y: number };
  /** Must be called when the person presses on data. The drag starts only when the pointer has moved. */
  start(press: FieldDragPress, piece: DragPiece): void;
  /** Cancels a running drag. */
  dispose(): void;
}

export type FieldDragStore = StoreApi<FieldDrag>;
export type FieldDragPress = PointerPress & Pick<PointerEvent, 'button' | 'clientX' | 'clientY'>;

/** In pixels. A shorter move is a click, or selects text. */
const CARRY_DISTANCE = 8;

const NOTHING: DragPiece = { text: '', label: '' };

/** Handles drags between the data panes and the fields of a node's window. Only one runs at a time. */
export function createFieldDrag(page: Window = window): FieldDragStore {
  let stopListening = () => {};

  return createStore<FieldDrag>((set, get) => {
    const stop = () => {
      stopListening();
      stopListening = () => {};
      if (get().text !== '') set(NOTHING);
    };

    return {
      ...NOTHING,
      at: { x: 0, y: 0 },

      start(press, { text, label }) {
        if (press.button !== 0) return;
        stop();

        const listeners = new AbortController();
        const { signal } = listeners;
        stopListening = () => listeners.abort();
        // The field under the pointer gets the release before the window does, so it can still read the data.
        const stopFollowing = followPointer(
          press,
          {
            onMove({ clientX: x, clientY: y }) {
              const isCarrying = get().text !== '';
              if (!isCarrying && Math.hypot(x - press.clientX, y - press.clientY) < CARRY_DISTANCE) return;
              if (!isCarrying) page.getSelection()?.removeAllRanges();
              set({ text, label, at: { x, y } });
            },
            onRelease: stop,
            onCancel: stop,
          },
          page,
        );
        signal.addEventListener('abort', stopFollowing);
        // The browser would start to drag selected text, and send no more pointer events.
        page.addEventListener('dragstart', (event) => event.preventDefault(), { signal });
        page.addEventListener('selectstart', (event) => get().text !== '' && event.preventDefault(), {
          signal,
        });
        listenToPageKeys('keydown', (event) => escapeCapture(event, stop, () => get().text !== ''), {
          within: 'everywhere',
          capture: true,
          signal,
        });
      },

      dispose: stop,
    };
  });
}

/** This never starts a drag. It is for data that is shown without a form, such as that of a past run. */
export const INERT_DRAG: FieldDragStore = createStore<FieldDrag>(() => ({
  ...NOTHING,
  at: { x: 0, y: 0 },
  start: () => {},
  dispose: () => {},
}));
