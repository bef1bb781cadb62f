import type { Editor } from '@tiptap/core';
import { AllSelection, TextSelection } from '@tiptap/pm/state';
import type { EditorView } from '@tiptap/pm/view';
import { isImeKey } from '@velmora/core/web/keyboard/ime-key';
import { tabPast } from '@velmora/core/web/keyboard/tab-loop';
import { putCaretNear } from './block-commands';
import { runRange } from './block-run';

/** Returns true for a key that it took. */
export type KeyHook = (event: KeyboardEvent) => boolean;

export interface EditorKeyOptions {
  editor(): Editor | null;
  /** The keys of an open block menu. */
  menus: KeyHook;
  host(): KeyHook | null | undefined;
}

/** The keys of an editor that are decided before any of its extensions sees them. */
export function createEditorKeyHandler({ editor, menus, host }: EditorKeyOptions) {
  return (view: EditorView, event: KeyboardEvent): boolean => {
    if (!editor()) return false;
    if (event.key === 'Tab') {
      // The way out for a person without a mouse.
      if (event.ctrlKey && !event.altKey && !event.metaKey) tabPast(view.dom, event);
      // The focus stays in the editor, and the lists and tables still get the key.
      event.preventDefault();
      return false;
    }
    const take = (acted: boolean) => {
      if (acted) event.preventDefault();
      return acted;
    };
    if (take(isSelectAll(event) && selectCodeBlock(view))) return true;
    if (take((event.key === 'Backspace' || event.key === 'Delete') && deleteWholeBlocks(view))) return true;
    if (!isImeKey(event)) {
      if (menus(event)) return true;
      if (take(event.key === 'Escape' && dropRun(view))) return true;
    }
    return host()?.(event) ?? false;
  };
}

/**
 * ProseMirror prevents the default of every Escape, and a dialog around the editor reads that as "taken" and stays
 * open. So Escape is run through the key handlers here, and only prevented when one of them acted.
 */
export function editorEscapeKeydown(view: EditorView, event: KeyboardEvent): boolean {
  if (event.key !== 'Escape' || !view.editable || view.composing || isImeKey(event)) return false;
  if (view.someProp('handleKeyDown', (handle) => handle(view, event))) event.preventDefault();
  return true;
}

function isSelectAll({ key, ctrlKey, metaKey, altKey, shiftKey }: KeyboardEvent): boolean {
  return key.toLowerCase() === 'a' && (ctrlKey || metaKey) && !altKey && !shiftKey;
}

/** The first select-all in a code block takes only its text; the second goes on to the whole body. */
function selectCodeBlock({ state, dispatch }: EditorView): boolean {
  const { $from, from, to } = state.selection;
  if (!$from.parent.type.spec.code || (from === $from.start() && to === $from.end())) return false;
  dispatch(state.tr.setSelection(TextSelection.create(state.doc, $from.start(), $from.end())));
  return true;
}

/** Leaves a caret behind. ProseMirror would keep whole blocks selected, and the next key would delete those too. */
function deleteWholeBlocks({ state, dispatch }: EditorView): boolean {
  const { selection, tr } = state;
  if (!(selection instanceof AllSelection) && !runRange(selection)) return false;
  tr.deleteRange(selection.from, selection.to);
  dispatch(putCaretNear(tr, tr.mapping.map(selection.from, -1)).scrollIntoView());
  return true;
}

function dropRun({ state, dispatch }: EditorView): boolean {
  const run = runRange(state.selection);
  if (run) dispatch(putCaretNear(state.tr, run.from + 1));
  return run !== null;
}
