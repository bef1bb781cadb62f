import { Extension, getExtensionField } from '@tiptap/core';
import { writeMarkdown } from './write-markdown';

declare module '@tiptap/core' {
  interface Storage {
    bodyMarkdown: { write: typeof writeMarkdown };
  }
}

/**
 * Hands the Markdown writer to whoever holds an editor, without an import that would load Tiptap. The writer asks a
 * node of ours for its Markdown, as ProseMirror does with `toText`.
 */
export const BodyMarkdown = Extension.create({
  name: 'bodyMarkdown',
  addStorage: () => ({ write: writeMarkdown }),
  extendNodeSchema: (node) => ({ toMarkdown: getExtensionField(node, 'renderMarkdown') }),
});
