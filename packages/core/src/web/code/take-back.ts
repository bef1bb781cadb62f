import { redo, undo } from '@codemirror/commands';
import { type Extension, Prec } from '@codemirror/state';
import { EditorView } from '@codemirror/view';
import { hearPageKeys } from '../keyboard/page-keys';

/**
 * Undo and redo of the editor boxes, also once the cursor has left them. The browser brings an undo to the box
 * that had the cursor last, and a redo nowhere; so a press on the page goes to the box that was touched last.
 *
 *     press in a box            -> that box
 *     press in another field    -> that field
 *     press elsewhere           -> the last touched box
 */
let lastTouched: EditorView | null = null;

/** A piece can be dropped into a box that never had the cursor, so a change touches it as the focus does. */
export function touchedBox(box: EditorView): void {
  lastTouched = box;
}

export function forgetBox(box: EditorView): void {
  if (lastTouched === box) lastTouched = null;
}

type Press = Pick<KeyboardEvent, 'key' | 'altKey' | 'ctrlKey' | 'metaKey' | 'shiftKey'>;

/** What a press asks of the last change, on every system alike. */
export function takeBackFor(press: Press): 'undo' | 'redo' | null {
  if (press.altKey || !(press.ctrlKey || press.metaKey)) return null;
  const key = press.key.toLowerCase();
  if (key === 'y') return 'redo';
  if (key !== 'z') return null;
  return press.shiftKey ? 'redo' : 'undo';
}

const COMMANDS = { undo, redo };

/** Within a box: ahead of everything else there, so that one press takes back one change. */
export const takingChangesBack: Extension = Prec.highest([
  EditorView.domEventHandlers({
    keydown(press, box) {
      const asked = takeBackFor(press);
      if (!asked) return false;
      press.stopPropagation();
      COMMANDS[asked](box);
      return true;
    },
  }),
  EditorView.domEventObservers({ focus: (_, box) => touchedBox(box) }),
]);

let isListening = false;

export function listenOnThePage(): void {
  if (isListening) return;
  isListening = true;
  hearPageKeys(
    'keydown',
    (press) => {
      if (!lastTouched?.dom.isConnected) return;
      const asked = takeBackFor(press);
      if (!asked || !pressedOnThePage(press)) return;
      press.preventDefault();
      COMMANDS[asked](lastTouched);
    },
    { within: () => lastTouched?.dom ?? null },
  );
}

const TYPING_IN = 'input, textarea, select, [contenteditable="true"], [contenteditable=""], .cm-editor';

/** Whether a press belongs to no field: an undo goes to whatever has the cursor. */
export function pressedOnThePage(press: Pick<KeyboardEvent, 'target'>): boolean {
  if (press.target instanceof Element && press.target.closest('.cm-editor')) return false;
  return !document.activeElement?.closest(TYPING_IN);
}
