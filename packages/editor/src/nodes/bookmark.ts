/*
 * Stores a link to a web page as one block without editable content and turns it into HTML or
 * Markdown. The values are read from a marked anchor into attributes and pass through `textOf`
 * before they are drawn. `renderHTML` builds the card from them, and the picture takes an extra
 * step through the `pictureSource` option.
 */
import { mergeAttributes, Node } from '@tiptap/core';
import { siteBehindLink } from '@velmora/core/markdown/site-behind-link';
import { toVisibleText } from '@velmora/core/text/visible-text';
import { BLOCK_ANCHOR_PRIORITY, BOOKMARK_ANCHOR, BOOKMARK_MARK } from './block-anchors';
import type { PictureSource } from './image/draw-latest-src';
import { HREF_ATTRIBUTE, markdownLinkOf, textAttribute, textOf } from './node-attributes';

/** A link to a web page, shown as a card with a preview. */
export const Bookmark = Node.create<{ pictureSource: PictureSource }>({
  name: 'bookmark',
  group: 'block',
  atom: true,
  draggable: true,

  addOptions: () => ({ pictureSource: (src) => src }),

  addAttributes: () => ({
    href: HREF_ATTRIBUTE,
    title: textAttribute('title', 'data-title'),
    description: textAttribute('description', 'data-description'),
    image: textAttribute('image', 'data-image'),
    site: textAttribute('site', 'data-site'),
  }),

  parseHTML: () => [{ tag: `a${BOOKMARK_ANCHOR}`, priority: BLOCK_ANCHOR_PRIORITY }],

  renderHTML({ node: { attrs }, HTMLAttributes }) {
    // These are merged last, so they win over attributes of the same name, while classes are
    // joined.
    const own = { [BOOKMARK_MARK]: '', class: 'editor-bookmark', target: '_blank', rel: 'noopener' };
    const title = textOf(attrs.title);
    const description = textOf(attrs.description);
    const site = textOf(attrs.site);
    // Without an image the source is not called. It may also return a promise, which this
    // synchronous method cannot wait for, so the check for a string below then leaves the picture
    // out.
    const image = textOf(attrs.image) && this.options.pictureSource(textOf(attrs.image));
    return [
      'a',
      mergeAttributes(HTMLAttributes, own),
      [
        'span',
        { class: 'editor-bookmark-text' },
        ['span', { class: 'editor-bookmark-title' }, toVisibleText(title || textOf(attrs.href))],
        ['span', { class: 'editor-bookmark-desc' }, description],
        [
          'span',
          { class: 'editor-bookmark-site' },
          toVisibleText(site) + siteBehindLink(textOf(attrs.href), [title, description, site]),
        ],
      ],
      ...(image && typeof image === 'string'
        ? [['img', { class: 'editor-bookmark-img', src: image, alt: '' }]]
        : []),
    ];
  },

  // Only the title and the address are passed on. A bookmark without a title uses its address as
  // the words.
  renderMarkdown: ({ attrs }) => markdownLinkOf(textOf(attrs?.title) || textOf(attrs?.href), attrs?.href),
});
