/*
 * Extends the shared body access with drawing a cached copy, using the schema of whatever editor
 * exists at that moment.
 */
import type { Editor } from '@tiptap/core';
import { editorBody } from '@velmora/editor/collab/editor-body';
import { showBody } from '@velmora/editor/collab/seed-body';
import type { PageBodyAccess } from '@velmora/hooks/document/body/page-body-access';

export const pageBodyAccess = (editor: () => Editor | null): PageBodyAccess => ({
  ...editorBody(editor),

  showReadOnly(doc, body) {
    const drawn = editor();
    try {
      // Without a live editor there is no schema, so nothing is drawn.
      if (drawn && !drawn.isDestroyed) showBody(doc, drawn.schema, body);
    } catch (error) {
      console.error('[document] the cached copy could not be shown:', error);
    }
  },
});
