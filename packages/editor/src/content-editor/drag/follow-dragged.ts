import { Extension, type Editor, type Range } from '@tiptap/core';
import type { Slice } from '@tiptap/pm/model';
import {
  type EditorState,
  Plugin,
  PluginKey,
  type Selection,
  type SelectionBookmark,
  type Transaction,
} from '@tiptap/pm/state';
import { carryBlocks } from '../carry-blocks';
import { changeMapping } from '../change-mapping';

interface Dragged {
  /** The content that the editor stored at the start of the drag. Identifies the drag. */
  slice: Slice;
  /** Null if another person has deleted or split the blocks. */
  range: Range | null;
  selection: SelectionBookmark;
  hasChanged: boolean;
}

const key = new PluginKey<Dragged | null>('followDragged');

/**
 * At a drop, ProseMirror inserts the content that the dragged blocks had when the drag began, and deletes what is
 * selected at that time. If another person edits the body meanwhile, their text would be lost, or another block would
 * be deleted. So this updates both.
 */
export const FollowDragged = Extension.create({
  name: 'followDragged',
  addProseMirrorPlugins() {
    const { editor } = this;
    return [
      new Plugin<Dragged | null>({
        key,
        state: {
          init: () => null,
          apply: (transaction, dragged, before, after) =>
            followed(draggedSlice(editor), dragged, transaction, transaction.docChanged ? before : after),
        },
        props: { handleDOMEvents: { drop: (_view, event) => updateDragged(editor, event) } },
      }),
    ];
  },
});

const draggedSlice = (editor: Editor) => (editor.isDestroyed ? null : editor.view.dragging?.slice);

function followed(
  slice: Slice | null | undefined,
  dragged: Dragged | null,
  transaction: Transaction,
  { selection }: Pick<EditorState, 'selection'>,
): Dragged | null {
  if (!slice) return null;
  const { from, to } = selection;
  const known =
    dragged?.slice === slice
      ? dragged
      : { slice, range: { from, to }, selection: selection.getBookmark(), hasChanged: false };
  if (!transaction.docChanged || !known.range) return known;
  return {
    slice,
    range: carry(known.range, transaction),
    selection: known.selection.map(changeMapping(transaction)),
    hasChanged: true,
  };
}

function carry(range: Range, transaction: Transaction): Range | null {
  if (!transaction.before.resolve(range.from).parent.inlineContent) return carryBlocks(range, [transaction]);
  const mapping = changeMapping(transaction);
  const [from, to] = [mapping.map(range.from, 1), mapping.map(range.to, -1)];
  return from < to ? { from, to } : null;
}

/**
 * Updates the dragged content and the selection directly before a drop. Returns true if there is nothing left to drop.
 */
function updateDragged({ view }: Editor, event: Event): boolean {
  const dragged = key.getState(view.state);
  if (!view.dragging || !dragged?.hasChanged) return false;
  if (!dragged.range) {
    event.preventDefault();
    view.dragging = null;
    return true;
  }
  const selection: Selection = dragged.selection.resolve(view.state.doc);
  view.dispatch(view.state.tr.setSelection(selection));
  view.dragging = { slice: selection.content(), move: view.dragging.move };
  return false;
}
