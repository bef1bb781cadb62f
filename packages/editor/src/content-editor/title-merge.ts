// A host imports this file before the editor has loaded, so it must only import types from the editor's libraries.
import type { Editor } from '@tiptap/core';
import type { ResolvedPos } from '@tiptap/pm/model';

/** Whether Backspace should join the body's first line to the title. */
export function atFirstLineStart(editor: Editor): boolean {
  const { $from } = editor.state.selection;
  // A title can only hold text. A page link would be deleted, and its page would be moved to the trash.
  const isText = $from.parent.children.every((node) => node.isText || node.type.name === 'hardBreak');
  return atDocStart(editor) && $from.depth === 1 && $from.parent.type.name === 'paragraph' && isText;
}

function atDocStart({ state: { selection } }: Editor): boolean {
  return selection.empty && selection.$from.parentOffset === 0 && isInFirstBlock(selection.$from);
}

/** Whether ArrowUp should leave the body, because the caret is in the first visible line of its first text block. */
export function atEditorTop(editor: Editor): boolean {
  if (atDocStart(editor)) return true;
  const { empty, $from } = editor.state.selection;
  return empty && $from.parent.isTextblock && isInFirstBlock($from) && editor.view.endOfTextblock('up');
}

/**
 * Returns the start of the first line of text. A body may begin with a picture or a divider, which cannot contain a
 * caret.
 */
export function firstTextPosition({ state: { doc } }: Editor): number {
  let found: number | undefined;
  doc.descendants((node, pos) => {
    if (node.isTextblock) found ??= pos + 1;
    return found === undefined;
  });
  return found ?? 0;
}

const lineOf = (text: string) => ({ type: 'paragraph', content: text ? [{ type: 'text', text }] : [] });

/**
 * Inserts a new line at the beginning of the body and moves the caret to its start. Text from the title cannot be undone
 * in the body, because the title would not get it back.
 */
export function prependFirstLine(editor: Editor, text: string): void {
  const start = editor.chain().insertContentAt(0, lineOf(text)).setTextSelection(1).scrollIntoView();
  (text ? start.setMeta('addToHistory', false) : start).run();
  // Tiptap's focus command waits for the next frame, and a fast key would still go to the title.
  editor.view.focus();
}

/**
 * Inserts what the person wrote below the title while the editor was loading. The caret stays where it was in that text,
 * or on the rest of the page if the person has gone there.
 */
export function prependWords(editor: Editor, words: string, caret: number | null): void {
  const lines = words.split('\n').map(lineOf);
  editor.chain().insertContentAt(0, lines).setMeta('addToHistory', false).run();
  if (caret === null) return;
  const linesBefore = words.slice(0, caret).split('\n').length;
  editor
    .chain()
    .setTextSelection(caret + linesBefore)
    .scrollIntoView()
    .run();
  editor.view.focus();
}

/**
 * Removes the body's first block and returns its text. If it is the only block, it is emptied instead. An undo in the
 * body brings the line back with its formats, although its text is in the title too. With `isUndo`, this takes back
 * `prependFirstLine`, which is no step of the body either.
 */
export function takeFirstLine({ state: { doc, tr }, view }: Editor, isUndo: boolean): string {
  const first = doc.firstChild;
  if (!first) return '';
  if (doc.childCount > 1) tr.delete(0, first.nodeSize);
  else tr.delete(1, first.nodeSize - 1);
  view.dispatch(tr.setMeta('addToHistory', !isUndo));
  return first.textBetween(0, first.content.size, null, ' ');
}

function isInFirstBlock($pos: ResolvedPos): boolean {
  return $pos.start() === $pos.depth;
}
