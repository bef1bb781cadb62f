import { escapeCapture } from '@velmora/core/web/keyboard/escape-capture';
import { hearPageKeys } from '@velmora/core/web/keyboard/page-keys';
import { createStore, type StoreApi } from 'zustand/vanilla';

/** A piece of a node's data on its way into a field. */
export interface DragPiece {
  /** The Expression that reads it, in double braces: `{{ $json.name }}`. */
  text: string;
  /** What the pill under the pointer shows. */
  label: string;
}

/** Both texts are empty while nothing is carried. */
export interface FieldDrag extends DragPiece {
  /** The pointer's place in the window. Only the pill reads it, so a move draws no field again. */
  at: { x: number; y: number };
  /** Call it when a person presses on a piece. Nothing is carried until the pointer has moved away from there. */
  start(press: FieldDragPress, piece: DragPiece): void;
  /** Calls off a drag that goes on. */
  dispose(): void;
}

export type FieldDragStore = StoreApi<FieldDrag>;
export type FieldDragPress = Pick<PointerEvent, 'button' | 'clientX' | 'clientY'>;

/** In pixels. Below it, a press is a click, or selects the text under it. */
export const CARRY_DISTANCE = 8;

const NOTHING: DragPiece = { text: '', label: '' };

/** The one drag between the data panes and the fields of a node's window. */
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
        const onMove = ({ clientX: x, clientY: y }: PointerEvent) => {
          const isCarrying = get().text !== '';
          if (!isCarrying && Math.hypot(x - press.clientX, y - press.clientY) < CARRY_DISTANCE) return;
          if (!isCarrying) page.getSelection()?.removeAllRanges();
          set({ text, label, at: { x, y } });
        };
        // The field under the pointer hears of the release before the window does, so it can still read the piece.
        page.addEventListener('pointermove', onMove, { signal });
        page.addEventListener('pointerup', stop, { signal });
        page.addEventListener('pointercancel', stop, { signal });
        // The browser would carry off selected text by itself, and take the pointer away.
        page.addEventListener('dragstart', (event) => event.preventDefault(), { signal });
        page.addEventListener('selectstart', (event) => get().text !== '' && event.preventDefault(), {
          signal,
        });
        hearPageKeys('keydown', (event) => escapeCapture(event, stop, () => get().text !== ''), {
          within: 'everywhere',
          capture: true,
          signal,
        });
      },

      dispose: stop,
    };
  });
}

/** Never starts: for data that is shown where there is no form, such as that of a past run. */
export const INERT_DRAG: FieldDragStore = createStore<FieldDrag>(() => ({
  ...NOTHING,
  at: { x: 0, y: 0 },
  start: () => {},
  dispose: () => {},
}));
