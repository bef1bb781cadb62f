import { redo, undo } from '@codemirror/commands';
import { type Extension, Prec, Transaction } from '@codemirror/state';
import { EditorView, type ViewUpdate } from '@codemirror/view';
import { listenToPageKeys } from '../keyboard/page-keys';
import { undoShortcutOf } from '../keyboard/undo-shortcut';

/**
 * Undo and redo for the editors, even when none has the focus. The browser would apply an undo to the editor that had
 * the focus last, and a redo to none. So a shortcut outside of all fields is sent to the editor that was used last:
 *
 *     the focus is in an editor        -> that editor
 *     the focus is in another field    -> that field
 *     the focus is elsewhere           -> the last used editor
 */
let lastUsed: EditorView | null = null;

/**
 * Called when an editor gets the focus or its text changes, because a piece can be dropped into an editor without the
 * focus.
 */
export function noteUsedEditor(box: EditorView): void {
  lastUsed = box;
}

export function forgetEditor(box: EditorView): void {
  if (lastUsed === box) lastUsed = null;
}

const COMMANDS = { undo, redo };

/** Handles the shortcuts within an editor. It has the highest priority, so that one key press undoes one change. */
export const undoKeys: Extension = Prec.highest([
  EditorView.domEventHandlers({
    keydown(press, box) {
      const asked = undoShortcutOf(press);
      if (!asked) return false;
      press.stopPropagation();
      COMMANDS[asked](box);
      return true;
    },
  }),
  EditorView.domEventObservers({ focus: (_, box) => noteUsedEditor(box) }),
  EditorView.updateListener.of(putCaretBehindRedo),
]);

/** The library may select a part of what a redo brings back, and the next letter would replace it. */
function putCaretBehindRedo({ transactions, view }: ViewUpdate): void {
  const redone = transactions.find((change) => change.isUserEvent('redo'));
  if (!redone) return;
  let end = 0;
  redone.changes.iterChangedRanges((_from, _to, _newFrom, newTo) => (end = newTo));
  view.dispatch({ selection: { anchor: end }, annotations: Transaction.addToHistory.of(false) });
}

let isListening = false;

export function listenToPageUndo(): void {
  if (isListening) return;
  isListening = true;
  listenToPageKeys(
    'keydown',
    (press) => {
      if (!lastUsed?.dom.isConnected) return;
      const asked = undoShortcutOf(press);
      if (!asked || !isOutsideOfFields(press)) return;
      press.preventDefault();
      COMMANDS[asked](lastUsed);
    },
    { within: () => lastUsed?.dom ?? null },
  );
}

const TYPING_IN = 'input, textarea, select, [contenteditable="true"], [contenteditable=""], .cm-editor';

/** Whether the focus is outside of all fields, in which undo and redo belong to the field. */
export function isOutsideOfFields(press: Pick<KeyboardEvent, 'target'>): boolean {
  if (press.target instanceof Element && press.target.closest('.cm-editor')) return false;
  return !document.activeElement?.closest(TYPING_IN);
}
