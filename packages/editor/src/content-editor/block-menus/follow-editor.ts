import type { Editor, EditorEvents } from '@tiptap/core';
import { onCompositionEnd } from '@velmora/core/web/keyboard/word-composition';
import { comesFromOthers } from '../change-mapping';
import { blockListRowId } from './block-list';
import type { BlockMenus } from './block-menus';
import type { SlashMenuStore } from './slash-menu-store';

/** Updates the block menus when the editor changes. Returns the function that stops it. */
export function followEditor(editor: Editor, { slash, actions, chip }: BlockMenus): () => void {
  let before = { selection: editor.state.selection, block: chip.getState() };
  const remember = () => void (before = { selection: editor.state.selection, block: chip.getState() });

  function follow({ transaction, appendedTransactions }: EditorEvents['transaction']): void {
    const { selection, block } = before;
    const transactions = [transaction, ...appendedTransactions];
    const docChanged = transactions.some((each) => each.docChanged);
    if (!docChanged && selection.eq(editor.state.selection)) return;

    if (comesFromOthers(transaction)) {
      slash.carry(transactions);
      actions.carry(transactions);
    } else {
      slash.detect();
      actions.close();
    }
    if (docChanged) chip.carry(block, transactions);
    chip.syncPin();
  }

  editor.on('beforeTransaction', remember).on('transaction', follow);
  // The end of a composition may not change the text, but the list waits for it.
  const stopWords = onCompositionEnd(() => slash.carry([]));
  return () => {
    stopWords();
    editor.off('beforeTransaction', remember).off('transaction', follow);
  };
}

/** The focus stays in the editor, so the editor must tell screen readers which row was selected by key. */
export function describeListPicks(editable: Element, slash: SlashMenuStore): () => void {
  function describe(listId?: string, rowId?: string): void {
    for (const [name, value] of Object.entries({ 'aria-controls': listId, 'aria-activedescendant': rowId })) {
      if (value) editable.setAttribute(name, value);
      else editable.removeAttribute(name);
    }
  }

  const unsubscribe = slash.subscribe(({ list: { open, items, index }, listId }) => {
    if (open) describe(listId, items[index] && blockListRowId(listId, items[index].key));
    else describe();
  });
  return () => {
    unsubscribe();
    describe();
  };
}
