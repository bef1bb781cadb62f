/*
 * Defines the inline link node, which stores just a page id, and turns that id into HTML, plain
 * text, Markdown and a live drawing. HTML, text and drawing ask `pageLinkTarget` for label,
 * address and privacy, while Markdown resolves the id through the links bound by `pageLinkNode`.
 * The drawing also listens for refreshes, so a new title shows without a change to the body.
 */
import { type JSONContent, Node } from '@tiptap/core';
import type { NodeView } from '@tiptap/pm/view';
import { icons } from '@velmora/core/look/icons';
import { BLOCK_ANCHOR_PRIORITY, PAGE_LINK_ANCHOR, PAGE_LINK_MARK } from '../nodes/block-anchors';
import { element } from '../nodes/element';
import { markdownLinkOf, textAttribute, textOf } from '../nodes/node-attributes';
import {
  NO_PAGE_LINKS,
  pageLinkHref,
  type PageLinkInfo,
  pageLinkLabel,
  type PageLinkOptions,
  type PageLinks,
  pageLinkTarget,
  PRIVATE_PAGE_LABEL,
} from './page-links';

const LINK_CLASS = 'document-page-link';
const PRIVATE_CLASS = 'document-page-link-private';

/**
 * A link to another page, which always shows that page's current name. If it is alone in its line, it is the block of
 * a child page.
 */
export const PageLink = Node.create<PageLinkOptions>({
  name: 'pageLink',
  priority: 1100,
  group: 'inline',
  inline: true,
  atom: true,
  selectable: true,
  draggable: false,

  addOptions: () => ({ share: false, sharedPageAddress: (path) => path, links: NO_PAGE_LINKS }),
  addAttributes: () => ({ pageId: textAttribute('pageId', 'data-page-id') }),
  parseHTML: () => [{ tag: `a${PAGE_LINK_ANCHOR}`, priority: BLOCK_ANCHOR_PRIORITY }],

  renderHTML({ node, HTMLAttributes }) {
    const { isPrivate, label, href } = pageLinkTarget(this.options, textOf(node.attrs.pageId));
    // A private page's span leaves out `HTMLAttributes`, so the page id does not reach the output.
    if (isPrivate) return ['span', { class: PRIVATE_CLASS }, PRIVATE_PAGE_LABEL];
    return ['a', { ...HTMLAttributes, [PAGE_LINK_MARK]: '', class: LINK_CLASS, href }, label];
  },

  renderText({ node }) {
    const { isPrivate, label } = pageLinkTarget(this.options, textOf(node.attrs.pageId));
    return isPrivate ? PRIVATE_PAGE_LABEL : label;
  },
  // Without links to resolve, the id `p1` gives the label "Untitled" and the address
  // `/document/p1`.
  renderMarkdown: (node) => markdownOf(node, NO_PAGE_LINKS),

  addNodeView() {
    return ({ node }) => drawPageLink(this.options, textOf(node.attrs.pageId));
  },
});

/** Tiptap calls a node's Markdown writer without the node's options, so this one uses the links from here. */
export function pageLinkNode(options: Partial<PageLinkOptions>) {
  const { links = NO_PAGE_LINKS } = options;
  return PageLink.extend({ renderMarkdown: (node) => markdownOf(node, links) }).configure(options);
}

export function markdownOf({ attrs }: JSONContent, links: PageLinks): string {
  const pageId = textOf(attrs?.pageId);
  return pageLinkMarkdown(links.resolve(pageId), pageId);
}

function pageLinkMarkdown(info: PageLinkInfo | null, pageId: string): string {
  return markdownLinkOf(pageLinkLabel(info), pageLinkHref(info, pageId));
}

function drawPageLink(options: PageLinkOptions, pageId: string): NodeView {
  if (pageLinkTarget(options, pageId).isPrivate) {
    return { dom: element('span', PRIVATE_CLASS, PRIVATE_PAGE_LABEL), ignoreMutation: () => true };
  }

  const icon = element('span', `${LINK_CLASS}-icon`);
  icon.innerHTML = icons.page;
  const text = element('span', `${LINK_CLASS}-text`);
  const anchor = element('a', LINK_CLASS, icon, text);
  anchor.setAttribute(PAGE_LINK_MARK, '');

  // Resolves the id again on each refresh and changes the text and address in place, keeping the
  // same elements.
  function draw(): void {
    const { label, href } = pageLinkTarget(options, pageId);
    text.textContent = label;
    anchor.setAttribute('href', href);
  }
  draw();

  // The subscription starts here, and `destroy` holds the function that ends it.
  return {
    dom: anchor,
    // `draw` changes the DOM outside a transaction, which ProseMirror would otherwise treat as an
    // edit to read back.
    ignoreMutation: () => true,
    // `draw` is bound to one `pageId`, so a node with another id is refused and gets a new view.
    update: (node) => node.type.name === PageLink.name && textOf(node.attrs.pageId) === pageId,
    destroy: options.links.onRefresh(draw),
  };
}
