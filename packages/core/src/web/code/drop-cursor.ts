import { type Extension, StateEffect, StateField } from '@codemirror/state';
import { EditorView, ViewPlugin, type ViewUpdate } from '@codemirror/view';
import { caretAt } from './caret-at';

/**
 * The line that shows where a carried piece will land. It stays with its character when the text around it
 * changes. `carrying` is asked at each move, so a drag never builds the editor anew.
 */
export function mappingDropCursor(carrying: () => boolean): Extension {
  const follows = ViewPlugin.define(drawDropCursor, {
    // Observers: they watch the pointer and keep nothing from the editor.
    eventObservers: {
      pointermove(event, editor) {
        if (carrying()) moveDropCursor(editor, caretAt(editor, { x: event.clientX, y: event.clientY }));
      },
      pointerleave: (_, editor) => moveDropCursor(editor, null),
      pointerup: (_, editor) => moveDropCursor(editor, null),
    },
  });
  return [dropCursorAt, follows];
}

export const DROP_CURSOR_RULES = {
  // Heavier than the caret: it marks where a drop goes, not where typing does.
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

/** Hides a line whose place cannot be measured. */
const OUT_OF_SIGHT_PX = -100_000;

function drawDropCursor(editor: EditorView) {
  let line: HTMLElement | null = null;

  function takeAway() {
    line?.remove();
    line = null;
  }

  // Measured in the editor's own cycle: a layout read within a pointer event makes a drag judder.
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
      if (at === null) return takeAway();
      if (!line) {
        line = document.createElement('div');
        line.className = 'cm-dropCursor';
        line.ariaHidden = 'true';
        editor.scrollDOM.append(line);
      }
      const hasMoved = update.startState.field(dropCursorAt) !== at;
      if (hasMoved || update.docChanged || update.geometryChanged) editor.requestMeasure(measure);
    },
    destroy: takeAway,
  };
}
