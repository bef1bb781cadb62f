import { Extension } from '@tiptap/core';
import { Plugin } from '@tiptap/pm/state';

/**
 * If a table or a divider is put above an empty line with the caret, ProseMirror keeps the line's element and does not
 * set the selection again. Chromium then inserts the next letter where the line was before, which is inside the new
 * table. Setting the same selection again prevents that.
 */
export const RenewBrowserCaret = Extension.create({
  name: 'renewBrowserCaret',
  addProseMirrorPlugins: () => [
    new Plugin({
      view: () => ({
        update(view, before) {
          const { doc, selection } = view.state;
          if (before.doc.eq(doc) || selection.$from.parent.content.size > 0) return;
          if (view.composing || !view.hasFocus()) return;
          const browserSelection = view.dom.ownerDocument.getSelection();
          const { anchorNode, anchorOffset, isCollapsed } = browserSelection ?? {};
          if (isCollapsed && anchorNode && view.dom.contains(anchorNode))
            browserSelection!.collapse(anchorNode, anchorOffset);
        },
      }),
    }),
  ],
});
