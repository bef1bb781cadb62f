import { Extension } from '@tiptap/core';
import { isHistoryTransaction } from '@tiptap/pm/history';
import { Plugin, Selection, type Transaction } from '@tiptap/pm/state';
import { CellSelection } from '@tiptap/pm/tables';
import { isUndoOrRedo } from '@velmora/core/document/body-transaction';
import { putCaretNear } from './block-commands';
import { changeMapping } from './change-mapping';

/**
 * ProseMirror selects dropped blocks, pasted or merged cells, and what an undo has restored, so the next letter would
 * replace them. This leaves a caret behind them, unless the same range was selected before, as when a format is undone or
 * cells are emptied.
 */
export const CaretAfterChange = Extension.create({
  name: 'caretAfterChange',
  addProseMirrorPlugins: () => [
    new Plugin({
      appendTransaction(transactions, before, { selection, tr }) {
        if (selection.empty || !transactions.some(({ docChanged }) => docChanged)) return null;
        if (!(selection instanceof CellSelection) && !transactions.some(selectsItsWork)) return null;
        const selectedBefore = transactions.reduce(
          (range, transaction) => range.map(transaction.doc, changeMapping(transaction)),
          before.selection,
        );
        return selection.eq(selectedBefore) ? null : putCaretBehind(tr, selection);
      },
    }),
  ],
});

const selectsItsWork = (transaction: Transaction) =>
  transaction.getMeta('uiEvent') === 'drop' || isHistoryTransaction(transaction) || isUndoOrRedo(transaction);

/** Puts the caret at the last text position in a range, or, if there is none, after it. */
export function putCaretBehind(tr: Transaction, { from, to }: Selection): Transaction {
  const caret = Selection.findFrom(tr.doc.resolve(to), -1, true);
  return caret && caret.from >= from ? tr.setSelection(caret) : putCaretNear(tr, to);
}
