import type { Editor } from '@tiptap/core';
import { isImeKey } from '@velmora/core/web/keyboard/ime-key';
import {
  atEditorTop,
  atFirstLineStart,
  firstTextPosition,
  prependFirstLine,
  takeFirstLine,
} from './title-merge';

export type TitleBox = HTMLInputElement | HTMLTextAreaElement;

export interface TitleKeysHost {
  input(): TitleBox | null;
  editor(): Editor | null;
  draft(): string;
  setDraft(title: string): void;
  /** Called after a key rewrote the title, which is no change event of the box. */
  onTitleChanged?(): void;
  /** Focuses the title box with the caret at this place, once the new title is drawn. */
  focusTitleAt(caret: number): void;
}

export interface TitleKeys {
  onTitleEnter(event: KeyboardEvent): void;
  onTitleArrowDown(event: KeyboardEvent): void;
  /** The key hook of the body's editor. Returns true for a key that it took. */
  onHostKeydown(event: KeyboardEvent): boolean;
}

/** The keys that make a title box and the body under it behave as one document. */
export function createTitleKeys(host: TitleKeysHost): TitleKeys {
  function writableEditor(): Editor | null {
    const editor = host.editor();
    return editor && !editor.isDestroyed && editor.isEditable ? editor : null;
  }

  function rewriteTitle(title: string): void {
    host.setDraft(title);
    host.onTitleChanged?.();
  }

  return {
    onTitleEnter(event) {
      if (isImeKey(event)) return;
      event.preventDefault();
      const [input, editor] = [host.input(), writableEditor()];
      if (!input || !editor) return;

      const title = host.draft();
      const caret = input.selectionStart ?? title.length;
      // A page is never left without its title: everybody else would keep the old one, and it would stand twice.
      if (!title.slice(0, caret).trim()) return prependFirstLine(editor, '');
      const rest = title.slice(input.selectionEnd ?? caret);
      rewriteTitle(title.slice(0, caret));
      prependFirstLine(editor, rest);
    },

    onTitleArrowDown(event) {
      const editor = writableEditor();
      if (!editor || !isBareKey(event)) return;
      event.preventDefault();
      // Tiptap's focus command waits for the next frame, and would take the focus back from a quick Backspace.
      editor.chain().setTextSelection(firstTextPosition(editor)).scrollIntoView().run();
      editor.view.focus();
    },

    onHostKeydown(event) {
      const [input, editor] = [host.input(), writableEditor()];
      if (!input || !editor) return false;

      if (event.key === 'Backspace' && !isImeKey(event) && atFirstLineStart(editor)) {
        event.preventDefault();
        const title = host.draft();
        rewriteTitle(title + takeFirstLine(editor));
        host.focusTitleAt(title.length);
        return true;
      }
      if (event.key === 'ArrowUp' && isBareKey(event) && atEditorTop(editor)) {
        event.preventDefault();
        input.focus();
        input.setSelectionRange(input.value.length, input.value.length);
        return true;
      }
      return false;
    },
  };
}

function isBareKey(event: KeyboardEvent): boolean {
  return !(isImeKey(event) || event.shiftKey || event.ctrlKey || event.altKey || event.metaKey);
}
