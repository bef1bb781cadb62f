import { type Editor, Extension } from '@tiptap/core';
import { isNodeRangeSelection } from '@tiptap/extension-node-range';
import type { ResolvedPos } from '@tiptap/pm/model';
import {
  NodeSelection,
  Plugin,
  PluginKey,
  Selection,
  TextSelection,
  type Transaction,
} from '@tiptap/pm/state';
import { CellSelection } from '@tiptap/pm/tables';
import { putCaretBehind } from '../content-editor/caret-after-change';
import { changeMapping } from '../content-editor/change-mapping';
import { compositionEnd } from '../content-editor/media/composition-end';

/** Selected blocks that are replaced by composed text, and the line among them in which it is composed. */
interface Picked {
  from: number;
  line: number;
  to: number;
}

/** The `keyCode` of every key that an input method takes. */
const KEY_OF_INPUT_METHOD = 229;

const key = new PluginKey<Picked | null>('typeOverBlocks');

/**
 * Decides what typing does to selected blocks. Without a line for it, the composition of an input method would begin in
 * the paragraph above and leave its first character there. So a line is added, and the blocks that it replaces are only
 * deleted after the composition. The browser counts letters from the original selection, so they must still be in
 * their place.
 */
export const TypeOverBlocks = Extension.create({
  name: 'typeOverBlocks',
  addProseMirrorPlugins() {
    const { editor } = this;
    return [
      new Plugin<Picked | null>({
        key,
        state: {
          init: () => null,
          apply(transaction, picked) {
            const set: Picked | null | undefined = transaction.getMeta(key);
            if (set !== undefined) return set;
            if (!picked || !transaction.docChanged) return picked;
            const mapping = changeMapping(transaction);
            // What a colleague adds before or after the blocks stays outside of them.
            return {
              from: mapping.map(picked.from),
              line: mapping.map(picked.line),
              to: mapping.map(picked.to, -1),
            };
          },
        },
        props: {
          handleKeyDown(_view, { keyCode }) {
            // An input method uses the selection from before its composition, so this cannot wait for the beginning.
            if (keyCode === KEY_OF_INPUT_METHOD) selectFirstCell(editor);
            return false;
          },
          handleDOMEvents: {
            compositionstart() {
              if (!writeBehindPicked(editor)) composeOverBlocks(editor);
            },
            compositionend: () => void compositionEnd(editor).then(() => deleteReplacedBlocks(editor)),
            beforeinput: (_view, event) => insertWithoutKey(editor, event),
          },
          handleTextInput: (_view, _from, _to, text) => placeForText(editor) && insertText(editor, text),
        },
      }),
    ];
  },
});

/**
 * An input method, a list of emoji or a dictation can also insert text without a composition and without a key. The
 * browser would then delete the selected blocks by itself, and with them a part of the table below. If the text has
 * several lines, it would leave the caret before the last one, and in a code block lose all but the first.
 */
function insertWithoutKey(editor: Editor, event: InputEvent): boolean {
  if (event.inputType !== 'insertText' || event.isComposing || !event.data || !editor.isEditable)
    return false;
  const [first, ...others] = event.data.split(/\r?\n/);
  const replacesBlocks = placeForText(editor) || isNodeRangeSelection(editor.state.selection);
  if (!replacesBlocks && others.length === 0) return false;
  event.preventDefault();
  insertText(editor, first!);
  for (const line of others) {
    editor.commands.first(({ commands }) => [
      () => commands.newlineInCode(),
      () => commands.splitListItem('listItem'),
      () => commands.splitListItem('taskItem'),
      () => commands.splitBlock(),
    ]);
    insertText(editor, line);
  }
  return true;
}

function insertText({ state, view }: Editor, text: string): true {
  view.dispatch(state.tr.insertText(text).setMeta(key, null).scrollIntoView());
  return true;
}

const placeForText = (editor: Editor) => selectFirstCell(editor) || writeBehindPicked(editor);

/**
 * What is typed over several cells replaces the words of the one where the selection began, as in a spreadsheet. A whole
 * table may have been selected by Backspace, so nothing in it is replaced. Returns whether the cell's words are selected.
 */
function selectFirstCell({ state, view, isEditable }: Editor): boolean {
  const { selection, doc, tr } = state;
  if (!isEditable || !(selection instanceof CellSelection)) return false;
  if (selection.isRowSelection() && selection.isColSelection()) return false;
  const { pos, nodeAfter } = selection.$anchorCell;
  const end = doc.resolve(pos + nodeAfter!.nodeSize - 1);
  view.dispatch(tr.setSelection(TextSelection.between(doc.resolve(pos + 1), end)));
  return true;
}

/**
 * An arrow key may select a picture or the link to a child page, and Backspace a whole table. What is typed then does not
 * replace it, but goes behind it. Returns whether something like that was selected.
 */
function writeBehindPicked({ state, view, isEditable }: Editor): boolean {
  const { selection, tr } = state;
  const isBlock = selection instanceof NodeSelection && selection.node.isBlock;
  const isPicked = selection instanceof NodeSelection || selection instanceof CellSelection;
  if (isEditable && isPicked)
    view.dispatch(isBlock ? addLine(tr, selection.to, selection.to) : putCaretBehind(tr, selection));
  return isEditable && isPicked;
}

function composeOverBlocks({ state, view, isEditable }: Editor): void {
  const { selection, tr } = state;
  if (isEditable && isNodeRangeSelection(selection)) view.dispatch(addLine(tr, selection.from, selection.to));
}

/** Adds a line for new text, which will replace the blocks in this range. */
function addLine(tr: Transaction, from: number, to: number): Transaction {
  const at = firstLineFrom(tr.doc.resolve(from), to);
  const $at = tr.doc.resolve(at);
  const line = $at.parent.contentMatchAt($at.index()).defaultType?.createAndFill();
  if (!line) return tr;
  tr.insert(at, line).setSelection(Selection.near(tr.doc.resolve(at + 1)));
  return tr.setMeta(key, { from, line: at, to: to + line.nodeSize });
}

/**
 * Returns where the line for a composition must be added. The browser begins the composition at the first letter in the
 * selection, or after the selection if there is none.
 */
function firstLineFrom($from: ResolvedPos, to: number): number {
  const first = Selection.findFrom($from, 1, true);
  return first && first.from < to ? first.$from.before() : to;
}

function deleteReplacedBlocks(editor: Editor): void {
  const picked = !editor.isDestroyed && key.getState(editor.state);
  if (!picked) return;
  const { tr, doc, selection } = editor.state;
  const line = doc.nodeAt(picked.line);
  // If the composition was cancelled, its line is removed and the blocks stay.
  if (line?.textContent === '') tr.delete(picked.line, picked.line + line.nodeSize);
  else if (line) {
    // In a list, the line becomes an item.
    const $from = doc.resolve(picked.from);
    const parents = $from.parent.contentMatchAt($from.index()).findWrapping(line.type) ?? [];
    const block = parents.reduceRight((inner, type) => type.create(null, inner), line);
    tr.replaceWith(picked.from, picked.to, block);
    const caret = selection.from - picked.line - 1;
    const start = Selection.near(tr.doc.resolve(picked.from)).from;
    if (caret >= 0 && caret <= line.content.size)
      tr.setSelection(Selection.near(tr.doc.resolve(start + caret)));
  }
  editor.view.dispatch(tr.setMeta(key, null));
}
