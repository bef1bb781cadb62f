import type { Editor } from '@tiptap/core';
import { isImeKey } from '@velmora/core/web/keyboard/ime-key';
import { undoShortcutOf } from '@velmora/core/web/keyboard/undo-shortcut';
import { writeAhead } from '@velmora/core/web/write-ahead';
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
  /** Whether there is a body below the title. Its editor may still be loading. */
  hasBody(): boolean;
  draft(): string;
  setDraft(title: string): void;
  /** Called after a key has changed the title, because the text box sends no change event then. */
  onTitleChanged?(): void;
  /** Moves the focus to the title with the caret at this position, after the new title was drawn. */
  focusTitleAt(caret: number): void;
}

export interface TitleKeys {
  onTitleEnter(event: KeyboardEvent): void;
  onTitleArrowDown(event: KeyboardEvent): void;
  /** Handles the keys of the body's editor. Returns true if it has handled the key. */
  onHostKeydown(event: KeyboardEvent): boolean;
}

/** Handles the keys with which a title and the body below it behave like one document. */
export function createTitleKeys(host: TitleKeysHost): TitleKeys {
  function writableEditor(): Editor | null {
    const editor = host.editor();
    return editor && !editor.isDestroyed && editor.isEditable ? editor : null;
  }

  function rewriteTitle(title: string): void {
    host.setDraft(title);
    host.onTitleChanged?.();
  }

  function joinFirstLine(editor: Editor, isUndo: boolean): void {
    const title = host.draft();
    rewriteTitle(title + takeFirstLine(editor, isUndo));
    host.focusTitleAt(title.length);
    split = null;
  }

  /** The title and the body after Enter has moved text from one to the other. An undo right after that joins them. */
  let split: { title: string; doc: Editor['state']['doc'] } | null = null;
  const isJustSplit = (editor: Editor) => split?.title === host.draft() && split.doc.eq(editor.state.doc);

  return {
    onTitleEnter(event) {
      if (isImeKey(event)) return;
      event.preventDefault();
      const [input, editor] = [host.input(), writableEditor()];
      const isAwaited = host.editor() === null && host.hasBody();
      if (!input || !(editor || isAwaited)) return;
      const addLine = (text: string) => (editor ? prependFirstLine(editor, text) : writeAhead(input, text));

      const title = host.draft();
      const caret = input.selectionStart ?? title.length;
      // A page always keeps a title. If it became empty, everybody else would still see the old one, and its text
      // would appear twice.
      if (!title.slice(0, caret).trim()) return addLine('');
      const rest = title.slice(input.selectionEnd ?? caret);
      rewriteTitle(title.slice(0, caret));
      addLine(rest);
      split = rest && editor ? { title: host.draft(), doc: editor.state.doc } : null;
    },

    onTitleArrowDown(event) {
      const editor = writableEditor();
      if (!editor || !isBareKey(event)) return;
      event.preventDefault();
      // Tiptap's focus command waits for the next frame, and would take the focus back after a fast Backspace.
      editor.chain().setTextSelection(firstTextPosition(editor)).scrollIntoView().run();
      editor.view.focus();
    },

    onHostKeydown(event) {
      const [input, editor] = [host.input(), writableEditor()];
      if (!input || !editor) return false;

      const isUndo = undoShortcutOf(event) === 'undo' && isJustSplit(editor);
      if (isUndo || (event.key === 'Backspace' && !isImeKey(event) && atFirstLineStart(editor))) {
        event.preventDefault();
        joinFirstLine(editor, isUndo);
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
