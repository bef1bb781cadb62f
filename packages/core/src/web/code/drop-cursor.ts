import { type Extension, StateEffect, StateField } from '@codemirror/state';
import { EditorView, ViewPlugin, type ViewUpdate } from '@codemirror/view';
import { caretAt } from './caret-at';

/**
 * Shows a line where a dragged piece would be inserted. It stays with its character if the text changes. `isDragging`
 * is called at each movement, so that the editor need not be created again for a drag.
 */
export function mappingDropCursor(isDragging: () => boolean): Extension {
  const follows = ViewPlugin.define(drawDropCursor, {
    // Observers do not prevent the editor from handling these events.
    eventObservers: {
      pointermove(event, editor) {
        if (isDragging()) moveDropCursor(editor, caretAt(editor, { x: event.clientX, y: event.clientY }));
      },
      pointerleave: (_, editor) => moveDropCursor(editor, null),
      pointerup: (_, editor) => moveDropCursor(editor, null),
    },
  });
  return [dropCursorAt, follows];
}

export const DROP_CURSOR_RULES = {
  // Thicker than the caret, to distinguish the two.
  '.cm-dropCursor': { borderLeft: '2px solid currentColor' },
};

export const dropCursorLook: Extension = EditorView.theme(DROP_CURSOR_RULES);

const setDropCursor = StateEffect.define<number | null>({
  map: (at, changes) => (at === null ? null : changes.mapPos(at)),
});

const dropCursorAt = StateField.define<number | null>({
  create: () => null,
  update(at, transaction) {
    const mapped = at === null ? null : transaction.changes.mapPos(at);
    const moves = transaction.effects.filter((effect) => effect.is(setDropCursor));
    return moves.length > 0 ? moves.at(-1)!.value : mapped;
  },
});

function moveDropCursor(editor: EditorView, at: number | null): void {
  if (editor.state.field(dropCursorAt) !== at) editor.dispatch({ effects: setDropCursor.of(at) });
}

/** Moves the line out of sight if its position cannot be measured. */
const OUT_OF_SIGHT_PX = -100_000;

function drawDropCursor(editor: EditorView) {
  let line: HTMLElement | null = null;

  function removeLine() {
    line?.remove();
    line = null;
  }

  // Measured together with the editor's own layout, because measuring in a pointer event would make the drag slow.
  const measure = {
    read() {
      const at = editor.state.field(dropCursorAt);
      const place = at === null ? null : editor.coordsAtPos(at);
      if (!place) return null;
      const { scrollDOM, scaleX, scaleY } = editor;
      const outer = scrollDOM.getBoundingClientRect();
      return {
        left: (place.left - outer.left) / scaleX + scrollDOM.scrollLeft,
        top: (place.top - outer.top) / scaleY + scrollDOM.scrollTop,
        height: (place.bottom - place.top) / scaleY,
      };
    },
    write(box: { left: number; top: number; height: number } | null) {
      if (!line) return;
      line.style.left = `${box ? box.left : OUT_OF_SIGHT_PX}px`;
      if (!box) return;
      line.style.top = `${box.top}px`;
      line.style.height = `${box.height}px`;
    },
  };

  return {
    update(update: ViewUpdate) {
      const at = update.state.field(dropCursorAt);
      if (at === null) return removeLine();
      if (!line) {
        line = document.createElement('div');
        line.className = 'cm-dropCursor';
        line.ariaHidden = 'true';
        editor.scrollDOM.append(line);
      }
      const hasMoved = update.startState.field(dropCursorAt) !== at;
      if (hasMoved || update.docChanged || update.geometryChanged) editor.requestMeasure(measure);
    },
    destroy: removeLine,
  };
}
