import type { Editor, EditorEvents } from '@tiptap/core';
import { changeMapping } from '../content-editor/change-mapping';

/**
 * Holds the caret's place for a link to a page that does not exist yet. The person may write elsewhere meanwhile. The
 * returned function adds the link, and returns false if there is no editor or it is read-only.
 */
export function holdPageLinkPlace(editor: Editor | null): (pageId: string) => boolean {
  let pos = editor?.state.selection.to ?? 0;
  function follow({ transaction, appendedTransactions }: EditorEvents['transaction']): void {
    for (const each of [transaction, ...appendedTransactions]) pos = changeMapping(each).map(pos, -1);
  }
  editor?.on('transaction', follow);

  return (pageId) => {
    editor?.off('transaction', follow);
    if (!editor || editor.isDestroyed || !editor.isEditable) return false;
    const link = { type: 'pageLink', attrs: { pageId } };
    return editor.commands.insertContentAt(pos, link, { updateSelection: false });
  };
}
