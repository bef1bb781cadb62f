import { Extension, getExtensionField } from '@tiptap/core';
import { writeMarkdown } from './write-markdown';

declare module '@tiptap/core' {
  interface Storage {
    bodyMarkdown: { write: typeof writeMarkdown };
  }
}

/**
 * Gives code with an editor access to the Markdown writer without importing it, because the import would load Tiptap.
 * The writer asks each of our own nodes for its Markdown, as ProseMirror does with `toText`.
 */
export const BodyMarkdown = Extension.create({
  name: 'bodyMarkdown',
  addStorage: () => ({ write: writeMarkdown }),
  extendNodeSchema: (node) => ({ toMarkdown: getExtensionField(node, 'renderMarkdown') }),
});
