import { Extension, type Editor } from '@tiptap/core';
import { Plugin, PluginKey } from '@tiptap/pm/state';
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
        props: { handleDOMEvents: { drop: (_view, event) => updateDragged(editor, event) } },
      }),
    ];
  },
});

/** Returns true if there is nothing left to drop. */
function updateDragged({ view, state: { selection } }: Editor, event: Event): boolean {
  const dragging: (EditorView['dragging'] & { node?: unknown }) | null = view.dragging;
  // A picture can be dragged without being selected. ProseMirror follows that by itself.
  if (!dragging || dragging.node) return false;
  if (selection.empty) {
    event.preventDefault();
    view.dragging = null;
    return true;
  }
  view.dragging = { slice: selection.content(), move: dragging.move };
  return false;
}
