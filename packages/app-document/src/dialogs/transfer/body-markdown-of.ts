/*
 * Writes the editor's document as Markdown, or gives an empty text without an editor.
 */
import type { Editor } from '@tiptap/core';
import type {} from '@velmora/editor/markdown/body-markdown';

export const bodyMarkdownOf = (editor: Editor | null) =>
  editor ? editor.storage.bodyMarkdown.write(editor.state.doc) : '';
