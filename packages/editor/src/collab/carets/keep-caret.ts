import { Extension, isTextSelection } from '@tiptap/core';
import { isChangeOrigin } from '@tiptap/extension-collaboration';
import type { Node } from '@tiptap/pm/model';
import {
  NodeSelection,
  Plugin,
  PluginKey,
  type Selection,
  TextSelection,
  type Transaction,
} from '@tiptap/pm/state';
import { CellSelection } from '@tiptap/pm/tables';
import { Mapping } from '@tiptap/pm/transform';
import {
  type ProsemirrorBinding,
  relativePositionToAbsolutePosition,
  ySyncPluginKey,
} from '@tiptap/y-tiptap';
import { getItem, getState, RelativePosition } from 'yjs';
import { caretNear, putCaretNear } from '../../content-editor/block-commands';
import { carryNode, carrySelection, changeMapping } from '../../content-editor/change-mapping';
import type { CopiedLetters } from '../copied-lines/copied-letters';

/**
 * When somebody rewrites or deletes the line with this window's caret, the Yjs binding may move the caret to the end
 * of the body and scroll there. This moves it back in the same update, before anything scrolls.
 */
export const keepCaret = (letters: CopiedLetters) =>
  Extension.create({
    name: 'keepCaret',
    addProseMirrorPlugins: () => [keepCaretPlugin(letters)],
  });

function keepCaretPlugin(letters: CopiedLetters): Plugin {
  return new Plugin({
    key: new PluginKey('keepCaret'),
    appendTransaction(transactions, before, state) {
      const remote = transactions.filter((each) => each.docChanged && isChangeOrigin(each));
      const binding = ySyncPluginKey.getState(state)?.binding;
      const saved = binding?.beforeTransactionSelection;
      // An undo restores the selection that belongs to it.
      if (ySyncPluginKey.getState(state)?.isUndoRedoOperation || !transactions.some(isChangeOrigin))
        return null;
      if (!isTextSelection(before.selection)) {
        const selected = selectedStill(before.selection, transactions);
        return selected.eq(state.selection) ? null : state.tr.setSelection(selected);
      }
      // If two changes arrive together, the editor may already show both when it handles the first. Handling the
      // second, which changes nothing more, then moves the caret back to its position before the first. This undoes
      // that move.
      if (!state.selection.eq(before.selection) && before.doc.eq(state.doc))
        return state.tr.setSelection(before.selection.map(state.doc, new Mapping()));
      if (remote.length === 0 || !saved?.anchor || !saved.head) return null;
      // A saved body is being loaded into an editor that has just opened. The binding would put the caret at its end.
      if (isOneEmptyLine(before.doc)) return putCaretNear(state.tr, 0);

      // If the caret's line was deleted, its old position would be in the lines below, so the position is adjusted to
      // the changes.
      const inPlace = (old?: number) =>
        old &&
        Math.min(
          old,
          remote.reduce((pos, each) => changeMapping(each).map(pos), old),
        );
      const endOf = (relative: RelativePosition, old?: number) =>
        placeAtCopy(binding!, state.doc, relative, letters) ??
        selectionEnd(binding!, state.doc, relative, inPlace(old));
      const [anchor, head] = [endOf(saved.anchor, saved.absAnchor), endOf(saved.head, saved.absHead)];
      if (anchor === null || head === null) return null;
      return state.tr.setSelection(TextSelection.between(state.doc.resolve(anchor), state.doc.resolve(head)));
    },
  });
}

/** Returns the selected blocks, cells or picture, or a caret if others have deleted them or put something between them. */
function selectedStill(before: Selection, transactions: readonly Transaction[]): Selection {
  const carried = carrySelection(before, transactions);
  const isSame =
    carried.constructor === before.constructor &&
    (!(carried instanceof CellSelection) || carried.ranges.length === before.ranges.length) &&
    // In place of a deleted picture, ProseMirror selects the one beside it.
    !(before instanceof NodeSelection && carryNode(before.from, transactions) === null);
  return isSame ? carried : caretNear(carried.$from.doc, carried.from);
}

/**
 * Returns the new position of one end of the selection. It follows its text. If that text was deleted, it stays at its
 * old position.
 */
function selectionEnd(
  binding: ProsemirrorBinding,
  doc: Node,
  relative: RelativePosition,
  old?: number,
): number | null {
  const followed = relativePositionToAbsolutePosition(binding.doc, binding.type, relative, binding.mapping);
  if (followed !== null && blockTextAt(doc, followed) !== null) return inside(doc, followed);
  return old === undefined ? null : inside(doc, old);
}

/** If the letter to which a position refers was deleted, returns the position at its copy. Null if there is none. */
function placeAtCopy(
  binding: ProsemirrorBinding,
  doc: Node,
  { item, assoc }: RelativePosition,
  { keptCopyOf }: CopiedLetters,
): number | null {
  const { store } = binding.doc;
  if (!item || !getItem(store, item).deleted) return null;
  const copy = keptCopyOf(item);
  if (copy.clock >= getState(store, copy.client) || getItem(store, copy).deleted) return null;
  return selectionEnd(binding, doc, new RelativePosition(null, null, copy, assoc));
}

function blockTextAt(doc: Node, position: number | undefined): string | null {
  if (position === undefined) return null;
  const { parent } = doc.resolve(inside(doc, position));
  return parent.isTextblock ? parent.textContent : null;
}

const isOneEmptyLine = (doc: Node) => doc.content.size === 2 && doc.firstChild?.isTextblock === true;

const inside = (doc: Node, position: number) => Math.max(0, Math.min(position, doc.content.size));
