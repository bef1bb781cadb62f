import { Extension } from '@tiptap/core';
import { Plugin, type Transaction } from '@tiptap/pm/state';
import { ySyncPluginKey } from '@tiptap/y-tiptap';

/**
 * The Yjs binding reads `addToHistory` from the last change of a pass only. Any fill-in that the editor appends,
 * such as the empty line behind a closing list, would make a landed body undoable, and after an undo it would end the
 * redo. This sets the mark again at the end.
 */
export const KeepOutOfHistory = Extension.create({
  name: 'keepOutOfHistory',
  addProseMirrorPlugins: () => [
    new Plugin({
      appendTransaction(transactions, _before, state) {
        const last = transactions.at(-1)!;
        const first: Transaction | undefined = last.getMeta('appendedTransaction');
        const losesMark = first?.docChanged && isKeptOut(first) && !isKeptOut(last);
        if (!losesMark) return null;
        return state.tr.setMeta('addToHistory', false).setMeta(ySyncPluginKey, { addToHistory: false });
      },
    }),
  ],
});

const isKeptOut = (transaction: Transaction) => transaction.getMeta('addToHistory') === false;
