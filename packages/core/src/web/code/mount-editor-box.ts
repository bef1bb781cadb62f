import { history, historyKeymap, isolateHistory } from '@codemirror/commands';
import {
  Annotation,
  type ChangeSpec,
  Compartment,
  EditorState,
  type Extension,
  Text,
} from '@codemirror/state';
import { EditorView, keymap, placeholder } from '@codemirror/view';
import { storeHistory, takeStoredHistory } from './editor-history-carry';
import { forgetEditor, listenToPageUndo, undoKeys, noteUsedEditor } from './editor-undo';

export interface EditorBoxOptions {
  value: string;
  /** Called with the whole text after each change, except for changes by the program. */
  onChange: (text: string) => void;
  extensions?: readonly Extension[];
  /** False for an editor that cannot get the focus. */
  editable?: boolean;
  placeholder?: string;
  /** The next editor that is created with this name continues the undo history of this one. */
  historyName?: string;
  autofocus?: boolean;
}

export interface EditorBox {
  setValue: (text: string) => void;
  setEditable: (on: boolean) => void;
  destroy: () => void;
}

/** Creates an editor. Use this for all editors, so that each is cleaned up and no change is lost. */
export function mountEditorBox(host: HTMLElement, options: EditorBoxOptions): EditorBox {
  const editableSlot = new Compartment();
  const extensions = [
    history(),
    undoKeys,
    keymap.of(historyKeymap),
    EditorView.lineWrapping,
    options.placeholder ? placeholder(options.placeholder) : [],
    editableSlot.of(editable(options.editable !== false)),
    EditorView.updateListener.of(({ transactions, state, view }) => {
      if (!transactions.some((change) => change.docChanged && !change.annotation(changedByProgram))) return;
      noteUsedEditor(view);
      options.onChange(state.doc.toString());
    }),
    ...(options.extensions ?? []),
  ];

  const doc = textOf(options.value);
  const carried = takeStoredHistory(options.historyName, { extensions });
  const state = carried ?? EditorState.create({ doc, selection: { anchor: doc.length }, extensions });
  const box = new EditorView({ state, parent: host });
  let isDestroyed = false;

  function replaceText(text: Text) {
    // Compares the text in the editor's own form, because other line breaks do not count as a change.
    if (text.eq(box.state.doc)) return;
    const changes = box.state.changes(differenceOf(box.state.sliceDoc(), text.toString()));
    box.dispatch({
      changes,
      // The caret stays in its place, and moves behind text that is inserted there.
      selection: box.state.selection.map(changes, 1),
      // A separate step of the history, so that undoing a drop does not also undo what was typed before it.
      annotations: [changedByProgram.of(true), isolateHistory.of('full')],
    });
  }

  if (carried) replaceText(doc);
  listenToPageUndo();
  if (options.autofocus) box.focus();

  return {
    setValue(text) {
      if (!isDestroyed) replaceText(textOf(text));
    },
    setEditable(on) {
      if (!isDestroyed) box.dispatch({ effects: editableSlot.reconfigure(editable(on)) });
    },
    destroy() {
      if (isDestroyed) return;
      isDestroyed = true;
      forgetEditor(box);
      storeHistory(options.historyName, box.state);
      box.destroy();
    },
  };
}

/** Without this, the text could still be selected and cut with the mouse, and the browser's undo could change it. */
function editable(on: boolean): Extension {
  return on ? TAB_STOP : [EditorView.editable.of(false), EditorState.readOnly.of(true)];
}

/** Editable content gets the focus without this, but the code that keeps Tab within a dialog checks `tabIndex`. */
const TAB_STOP = EditorView.contentAttributes.of({ tabindex: '0' });

/** Marks a change that was made by the program, so that `onChange` is not called. */
const changedByProgram = Annotation.define<true>();

/** The single change that turns one text into the other. */
function differenceOf(before: string, after: string): ChangeSpec {
  const shorter = Math.min(before.length, after.length);
  let start = 0;
  while (start < shorter && before[start] === after[start]) start += 1;
  let end = 0;
  while (end < shorter - start && before.at(-1 - end) === after.at(-1 - end)) end += 1;
  return { from: start, to: before.length - end, insert: after.slice(start, after.length - end) };
}

/** The same rule as in the editor, so that positions are counted in the same way. */
const LINE_BREAK = /\r\n?|\n/;

function textOf(value: string): Text {
  return Text.of(value.split(LINE_BREAK));
}
