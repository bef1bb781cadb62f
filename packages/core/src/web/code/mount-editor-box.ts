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
import { holdHistory, takeHeldHistory } from './editor-history-carry';
import { forgetBox, listenOnThePage, takingChangesBack, touchedBox } from './take-back';

export interface EditorBoxOptions {
  value: string;
  /** Told the whole text after each change that was not handed in. */
  onChange: (text: string) => void;
  extensions?: readonly Extension[];
  /** Off for a box that cannot take the cursor. */
  editable?: boolean;
  placeholder?: string;
  /** The next box that is built under this name goes on with the undo history of this one. */
  historyName?: string;
  autofocus?: boolean;
}

export interface EditorBox {
  setValue: (text: string) => void;
  setEditable: (on: boolean) => void;
  destroy: () => void;
}

/** Builds the editor of one box. All boxes are built here, so that none leaks an editor or loses a change. */
export function mountEditorBox(host: HTMLElement, options: EditorBoxOptions): EditorBox {
  const editableSlot = new Compartment();
  const extensions = [
    history(),
    takingChangesBack,
    keymap.of(historyKeymap),
    EditorView.lineWrapping,
    options.placeholder ? placeholder(options.placeholder) : [],
    editableSlot.of(editable(options.editable !== false)),
    EditorView.updateListener.of(({ transactions, state, view }) => {
      if (!transactions.some((change) => change.docChanged && !change.annotation(handedIn))) return;
      touchedBox(view);
      options.onChange(state.doc.toString());
    }),
    ...(options.extensions ?? []),
  ];

  const doc = textOf(options.value);
  const carried = takeHeldHistory(options.historyName, { extensions });
  const state = carried ?? EditorState.create({ doc, selection: { anchor: doc.length }, extensions });
  const box = new EditorView({ state, parent: host });
  let isGone = false;

  function handIn(text: Text) {
    // Compared as the editor holds them: a text that differs in its line breaks alone is no change.
    if (text.eq(box.state.doc)) return;
    const changes = box.state.changes(differenceOf(box.state.sliceDoc(), text.toString()));
    box.dispatch({
      changes,
      // The caret stays at its place in the words, and behind what came in there.
      selection: box.state.selection.map(changes, 1),
      // A step of its own: taking a drop back must not take what was typed just before it.
      annotations: [handedIn.of(true), isolateHistory.of('full')],
    });
  }

  if (carried) handIn(doc);
  listenOnThePage();
  if (options.autofocus) box.focus();

  return {
    setValue(text) {
      if (!isGone) handIn(textOf(text));
    },
    setEditable(on) {
      if (!isGone) box.dispatch({ effects: editableSlot.reconfigure(editable(on)) });
    },
    destroy() {
      if (isGone) return;
      isGone = true;
      forgetBox(box);
      holdHistory(options.historyName, box.state);
      box.destroy();
    },
  };
}

/** Without a cursor the text could still be selected with the mouse and cut, and a browser's undo would reach it. */
function editable(on: boolean): Extension {
  return on ? TAB_STOP : [EditorView.editable.of(false), EditorState.readOnly.of(true)];
}

/** The browser stops at editable content anyway, but the loops that keep Tab inside a dialog go by `tabIndex`. */
const TAB_STOP = EditorView.contentAttributes.of({ tabindex: '0' });

/** Marks a change that came from outside the box, and so is not told back. */
const handedIn = Annotation.define<true>();

/** The one change between two texts. */
function differenceOf(before: string, after: string): ChangeSpec {
  const shorter = Math.min(before.length, after.length);
  let start = 0;
  while (start < shorter && before[start] === after[start]) start += 1;
  let end = 0;
  while (end < shorter - start && before.at(-1 - end) === after.at(-1 - end)) end += 1;
  return { from: start, to: before.length - end, insert: after.slice(start, after.length - end) };
}

/** The editor's own rule, so that a text counts its places alike whether a box starts with it or gets it later. */
const LINE_BREAK = /\r\n?|\n/;

function textOf(value: string): Text {
  return Text.of(value.split(LINE_BREAK));
}
