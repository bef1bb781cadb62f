import { Extension, type Editor } from '@tiptap/core';
import { Plugin, PluginKey, type NodeSelection } from '@tiptap/pm/state';
import type { EditorView } from '@tiptap/pm/view';

/**
 * At a drop, ProseMirror inserts the content that was dragged as it was when the drag began, and deletes what is selected.
 * If another person edits the body meanwhile, their text would be lost. The selection follows what it contains, so this
 * takes the content from there.
 */
export const FollowDragged = Extension.create({
  name: 'followDragged',
  addProseMirrorPlugins() {
    const { editor } = this;
    return [
      new Plugin({
        key: new PluginKey('followDragged'),
        props: {
          handleDOMEvents: { dragover: selectDragged, drop: (_view, event) => updateDragged(editor, event) },
        },
      }),
    ];
  },
});

/**
 * A picture or a card can be dragged without being selected. ProseMirror then loses it when another person changes it,
 * or writes above and below it at once, and would move the words that are selected elsewhere.
 */
function selectDragged(view: EditorView): false {
  const dragging: (EditorView['dragging'] & { node?: NodeSelection }) | null = view.dragging;
  if (dragging?.node) {
    view.dragging = { slice: dragging.slice, move: dragging.move };
    view.dispatch(view.state.tr.setSelection(dragging.node));
  }
  return false;
}

/** Returns true if there is nothing left to drop. */
function updateDragged({ view, state: { selection } }: Editor, event: Event): boolean {
  const { dragging } = view;
  if (!dragging) return false;
  if (selection.empty) {
    event.preventDefault();
    view.dragging = null;
    return true;
  }
  view.dragging = { slice: selection.content(), move: dragging.move };
  return false;
}
