import { Extension } from '@tiptap/core';
import { Plugin, type Transaction } from '@tiptap/pm/state';
import { ySyncPluginKey } from '@tiptap/y-tiptap';

/**
 * The Yjs binding only reads `addToHistory` from the last transaction of an update. If the editor adds something
 * automatically, such as the empty line after a list at the end, a body from outside could be undone, and after an
 * undo it would make a redo impossible. So this sets `addToHistory` again at the end.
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
