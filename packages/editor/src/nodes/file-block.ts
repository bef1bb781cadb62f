/*
 * Keeps an uploaded file as one block and draws it as an anchor with a `download` attribute. The
 * attributes are read from a marked anchor, and the name and address then supply both the visible
 * words and the Markdown link.
 */
import { mergeAttributes, Node } from '@tiptap/core';
import { siteBehindLink } from '@velmora/core/markdown/site-behind-link';
import { toVisibleText } from '@velmora/core/text/visible-text';
import { BLOCK_ANCHOR_PRIORITY, FILE_ANCHOR, FILE_MARK } from './block-anchors';
import { HREF_ATTRIBUTE, markdownLinkOf, textAttribute, textOf } from './node-attributes';

const UNNAMED = 'file';

/** An uploaded file, shown as a button that downloads it. */
export const FileBlock = Node.create({
  name: 'fileBlock',
  group: 'block',
  atom: true,
  draggable: true,

  addAttributes: () => ({
    href: HREF_ATTRIBUTE,
    name: textAttribute('name', 'data-name'),
    size: textAttribute('size', 'data-size'),
    mime: textAttribute('mime', 'data-mime'),
  }),

  parseHTML: () => [{ tag: `a${FILE_ANCHOR}`, priority: BLOCK_ANCHOR_PRIORITY }],

  renderHTML({ node, HTMLAttributes }) {
    const name = textOf(node.attrs.name);
    const own = { [FILE_MARK]: '', class: 'editor-file', download: name, target: '_blank', rel: 'noopener' };
    // The fallback comes after `toVisibleText`, so a name of which nothing visible remains is also
    // shown as "file". `download` still gets the name as it is stored.
    const words = (toVisibleText(name) || UNNAMED) + siteBehindLink(textOf(node.attrs.href), [name]);
    return ['a', mergeAttributes(HTMLAttributes, own), words];
  },

  renderMarkdown: ({ attrs }) => markdownLinkOf(textOf(attrs?.name) || UNNAMED, attrs?.href),
});
