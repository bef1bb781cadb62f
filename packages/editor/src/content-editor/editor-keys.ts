import type { Editor } from '@tiptap/core';
import { AllSelection, TextSelection } from '@tiptap/pm/state';
import type { EditorView } from '@tiptap/pm/view';
import { isImeKey } from '@velmora/core/web/keyboard/ime-key';
import { tabPast } from '@velmora/core/web/keyboard/tab-loop';
import { joinsPageLinkToCode } from '../nodes/block-types';
import { ITEMS } from '../nodes/lists/list-kinds';
import { putCaretNear } from './block-commands';
import { selectedBlocksRange } from './block-selection';

/** Returns true if it has handled the key. */
export type KeyHook = (event: KeyboardEvent) => boolean;

export interface EditorKeyOptions {
  editor(): Editor | null;
  /** Handles the keys of an open block menu. */
  menus: KeyHook;
  host(): KeyHook | null | undefined;
}

/** Returns the handler for keys that must be handled before the editor's extensions get them. */
export function createEditorKeyHandler({ editor, menus, host }: EditorKeyOptions) {
  return (view: EditorView, event: KeyboardEvent): boolean => {
    if (!editor()) return false;
    writeShiftedLetter(event);
    if (event.key === 'Tab') {
      // Ctrl+Tab lets a person without a mouse leave the editor.
      if (event.ctrlKey && !event.altKey && !event.metaKey) tabPast(view.dom, event);
      // The focus stays in the editor, and lists and tables still get the key.
      event.preventDefault();
      return false;
    }
    const take = (acted: boolean) => {
      if (acted) event.preventDefault();
      return acted;
    };
    if (take(isSelectAll(event) && selectCodeBlock(view))) return true;
    if (event.key === 'Backspace' || event.key === 'Delete') {
      if (take(deleteWholeBlocks(view) || joinsPageLinkToCode(view.state, event.key))) return true;
    }
    if (!isImeKey(event)) {
      if (menus(event)) return true;
      if (take(event.key === 'Escape' && clearBlockSelection(view))) return true;
      if (take(event.key === 'Enter' && addLineBehindBlocks(view))) return true;
    }
    return host()?.(event) ?? false;
  };
}

/**
 * ProseMirror prevents the default of every Escape. A dialog around the editor interprets that as "handled" and stays
 * open. So the key handlers are called here, and the default is only prevented if one of them did something.
 */
export function editorEscapeKeydown(view: EditorView, event: KeyboardEvent): boolean {
  if (event.key !== 'Escape' || !view.editable || view.composing || isImeKey(event)) return false;
  if (view.someProp('handleKeyDown', (handle) => handle(view, event))) event.preventDefault();
  return true;
}

/**
 * With Caps Lock, Shift gives a small letter. If a shortcut with Shift then has nothing to do, ProseMirror tries the one
 * without it, so Ctrl+Shift+Z would undo the newest words.
 */
function writeShiftedLetter(event: KeyboardEvent): void {
  if (event.shiftKey && (event.ctrlKey || event.metaKey) && /^[a-z]$/.test(event.key))
    Object.defineProperty(event, 'key', { value: event.key.toUpperCase() });
}

function isSelectAll({ key, ctrlKey, metaKey, altKey, shiftKey }: KeyboardEvent): boolean {
  return key.toLowerCase() === 'a' && (ctrlKey || metaKey) && !altKey && !shiftKey;
}

/** In a code block, the first "select all" only selects its text, and the second one the whole body. */
function selectCodeBlock({ state, dispatch }: EditorView): boolean {
  const { $from, from, to } = state.selection;
  if (!$from.parent.type.spec.code || (from === $from.start() && to === $from.end())) return false;
  dispatch(state.tr.setSelection(TextSelection.create(state.doc, $from.start(), $from.end())));
  return true;
}

/** Leaves only a caret. ProseMirror would select other whole blocks, and the next keystroke would delete those too. */
function deleteWholeBlocks({ state, dispatch }: EditorView): boolean {
  const { selection, tr } = state;
  if (!(selection instanceof AllSelection) && !selectedBlocksRange(selection)) return false;
  tr.deleteRange(selection.from, selection.to);
  dispatch(putCaretNear(tr, tr.mapping.map(selection.from, -1)).scrollIntoView());
  return true;
}

function clearBlockSelection({ state, dispatch }: EditorView): boolean {
  const blocks = selectedBlocksRange(state.selection);
  if (blocks) dispatch(putCaretNear(state.tr, blocks.from + 1));
  return blocks !== null;
}

/** ProseMirror would split a list here and leave its items selected, so that the next letter would delete them. */
function addLineBehindBlocks({ state, dispatch }: EditorView): boolean {
  const blocks = selectedBlocksRange(state.selection);
  if (!blocks) return false;
  let $end = state.doc.resolve(blocks.to);
  // If a single list item is selected, the selection ends inside of it. The new line must be behind the item.
  if (ITEMS.includes($end.parent.type.name)) $end = state.doc.resolve($end.after());
  const line = $end.parent.contentMatchAt($end.index()).defaultType?.createAndFill();
  if (line) dispatch(putCaretNear(state.tr.insert($end.pos, line), $end.pos + 1).scrollIntoView());
  return true;
}
