import { Extension } from '@tiptap/core';
import { Plugin, type Transaction } from '@tiptap/pm/state';
import { ySyncPluginKey } from '@tiptap/y-tiptap';

/**
 * Keeps a change that must not be undone out of the undo history. The Yjs binding only reads `addToHistory` from the
 * last transaction of an update, and the editor may have added that one by itself, for example for the empty line after
 * a list at the end. So this adds another one, which has the value of the first.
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
