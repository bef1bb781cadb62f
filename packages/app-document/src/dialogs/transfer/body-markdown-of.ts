import type { Editor } from '@tiptap/core';
import type {} from '@tiptap/markdown';

export const bodyMarkdownOf = (editor: Editor | null) => (editor?.markdown ? editor.getMarkdown() : '');
