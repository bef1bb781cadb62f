import { Extension } from '@tiptap/core';
import { isHistoryTransaction } from '@tiptap/pm/history';
import type { Node } from '@tiptap/pm/model';
import { NodeSelection, Plugin, Selection, TextSelection, type Transaction } from '@tiptap/pm/state';
import { CellSelection } from '@tiptap/pm/tables';
import { AddMarkStep } from '@tiptap/pm/transform';
import { isUndoOrRedo } from '@velmora/core/document/body-transaction';
import { putCaretNear } from './block-commands';
import { carrySelection } from './change-mapping';

/**
 * ProseMirror selects dropped blocks, pasted or merged cells, and what an undo has restored, so the next letter would
 * replace them. This leaves a caret behind them, unless the same range was selected before, as when a format is undone or
 * cells are emptied. It also leaves a caret behind selected text that was linked, because the person types or pastes an
 * address for that and then writes on. After a paste, ProseMirror often puts the caret into the next line, so it is moved
 * back.
 */
export const CaretAfterChange = Extension.create({
  name: 'caretAfterChange',
  addProseMirrorPlugins: () => [
    new Plugin({
      appendTransaction(transactions, before, { selection, tr }) {
        const paste = transactions.findIndex((one) => one.docChanged && one.getMeta('paste'));
        if (paste >= 0) {
          const mapped = (pos: number, from: number) =>
            transactions.slice(from).reduce((at, { mapping }) => mapping.map(at), pos);
          const end = mapped(endOfLastChange(transactions[paste]!), paste + 1);
          return writeBehindPaste(tr, end, mapped(before.selection.to, 0));
        }
        if (selection.empty || !transactions.some(({ docChanged }) => docChanged)) return null;
        if (transactions.some((one) => linksText(one, selection))) return putCaretBehind(tr, selection);
        // If blocks are cut, ProseMirror may select the picture below them, which the next paste would replace.
        if (
          selection instanceof NodeSelection &&
          transactions.some((one) => one.getMeta('uiEvent') === 'cut')
        )
          return putCaretNear(tr, selection.from);
        if (!(selection instanceof CellSelection) && !transactions.some(selectsItsWork)) return null;
        return selection.eq(carrySelection(before.selection, transactions))
          ? null
          : putCaretBehind(tr, selection);
      },
    }),
  ],
});

const linksText = ({ steps }: Transaction, { from, to }: Selection) =>
  steps.some(
    (step) =>
      step instanceof AddMarkStep && step.mark.type.name === 'link' && step.from < to && step.to > from,
  );

const selectsItsWork = (transaction: Transaction) =>
  transaction.getMeta('uiEvent') === 'drop' || isHistoryTransaction(transaction) || isUndoOrRedo(transaction);

/** Puts the caret at the last text position in a range, or, if there is none, after it. */
export function putCaretBehind(tr: Transaction, { from, to }: Selection): Transaction {
  const caret = Selection.findFrom(tr.doc.resolve(to), -1, true);
  return caret && caret.from >= from ? tr.setSelection(caret) : putCaretNear(tr, to);
}

/** Returns the end of what a paste has inserted. */
function endOfLastChange({ mapping }: Transaction): number {
  let end: number | undefined;
  mapping.maps.at(-1)!.forEach((_from, _to, _newFrom, newTo) => (end ??= newTo));
  return end ?? 0;
}

/** `caret` is where the person's caret would be without this. */
function writeBehindPaste(tr: Transaction, end: number, caret: number): Transaction {
  const $end = tr.doc.resolve(end);
  const { parent, parentOffset, nodeBefore } = $end;
  if (parent.isTextblock && parentOffset < parent.content.size)
    return tr.setSelection(TextSelection.create(tr.doc, end));
  const isInLine = parent.isTextblock;
  return takesWords(isInLine ? parent : lastLineOf(nodeBefore))
    ? tr.setSelection(Selection.near($end, -1))
    : writeBehindBlock(tr, isInLine ? $end.after() : end, caret);
}

/**
 * Whether the person goes on writing in this line after a paste. After code, and after the link to a child page, they
 * go on in the line below.
 */
const takesWords = (line: Node | null) =>
  line !== null &&
  line.isTextblock &&
  !line.type.spec.code &&
  (line.childCount === 0 || line.textContent !== '');

function lastLineOf(block: Node | null): Node | null {
  const isWhole = !block?.lastChild || block.isTextblock || block.type.spec.tableRole;
  return isWhole ? block : lastLineOf(block.lastChild);
}

/**
 * Puts the caret behind a new block that ends at `end`: into the rest of the line that the block has split, and otherwise
 * into an empty line, which is added if there is none. `caret` is where the person's caret would be without this.
 */
export function writeBehindBlock(tr: Transaction, end: number, caret: number): Transaction {
  const $end = tr.doc.resolve(end);
  const next = $end.nodeAfter;
  if (!next?.isTextblock || (next.childCount > 0 && caret !== end + 1)) {
    const line = $end.parent.contentMatchAt($end.index()).defaultType?.createAndFill();
    if (line) tr.insert(end, line);
  }
  return tr.setSelection(Selection.near(tr.doc.resolve(end)));
}
