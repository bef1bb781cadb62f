import { Extension } from '@tiptap/core';
import { NodeSelection, Plugin, PluginKey } from '@tiptap/pm/state';
import type { EditorView } from '@tiptap/pm/view';
import { carryNode } from '../change-mapping';

type Dragging = NonNullable<EditorView['dragging']> & {
  /** A picture or a card, which can be dragged without being selected. */
  node?: NodeSelection;
  /** Its position now. Null if it was deleted. */
  place?: number | null;
};

/**
 * At a drop, ProseMirror inserts the content that was dragged as it was when the drag began, and deletes what is selected.
 * If another person edits the body meanwhile, their text would be lost. The selection follows what it contains, so this
 * takes the content from there.
 */
export const FollowDragged = Extension.create({
  name: 'followDragged',
  addProseMirrorPlugins: () => [
    new Plugin({
      key: new PluginKey('followDragged'),
      props: { handleDOMEvents: { dragover: holdPlace, drop: updateDragged } },
    }),
  ],
  onTransaction({ editor, transaction, appendedTransactions }) {
    const dragging: Dragging | null = editor.view.dragging;
    if (typeof dragging?.place === 'number')
      dragging.place = carryNode(dragging.place, [transaction, ...appendedTransactions]);
  },
});

/**
 * ProseMirror loses a picture or a card that is not selected when another person changes it, or writes above and below it
 * at once, and would move the words that are selected elsewhere.
 */
function holdPlace(view: EditorView): false {
  const dragging: Dragging | null = view.dragging;
  if (dragging?.node) {
    const { slice, move, node } = dragging;
    view.dragging = { slice, move, place: node.from } as Dragging;
  }
  return false;
}

/** Returns true if there is nothing left to drop. */
function updateDragged(view: EditorView, event: Event): boolean {
  const dragging: Dragging | null = view.dragging;
  if (!dragging) return false;
  const { move, place } = dragging;
  const node = typeof place === 'number' ? NodeSelection.create(view.state.doc, place) : undefined;
  const dragged = node ?? view.state.selection;
  if (place === null || dragged.empty) {
    event.preventDefault();
    view.dragging = null;
    return true;
  }
  view.dragging = { slice: dragged.content(), move, node } as Dragging;
  return false;
}
