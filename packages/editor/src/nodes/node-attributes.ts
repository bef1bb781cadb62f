import type { Attribute } from '@tiptap/core';
import { REFUSED_ADDRESS, safeLinkAddress } from '@velmora/core/markdown/safe-link-address';

/** Returns an attribute's value as text. Bodies come from outside, so an attribute may have a value of any type. */
export function textOf(value: unknown): string {
  return typeof value === 'string' || typeof value === 'number' ? String(value) : '';
}

/** Defines a text attribute that is written to HTML as `htmlName`, but only if it is set. */
export function textAttribute(name: string, htmlName: string): Attribute {
  return {
    default: null,
    parseHTML: (element) => element.getAttribute(htmlName),
    renderHTML: (attrs) => ({ [htmlName]: textOf(attrs[name]) || null }),
  };
}

/** The address of a block's anchor. If it would run a script, it is neither read nor written. */
export const HREF_ATTRIBUTE: Attribute = {
  default: null,
  parseHTML: (element) => safeHrefOf(element.getAttribute('href')),
  renderHTML: (attrs) => ({ href: safeHrefOf(attrs.href) }),
};

/** Returns a plain Markdown link for a block that is an anchor. */
export function markdownLinkOf(words: string, href: unknown): string {
  const label = words.replace(/[\\[\]*_`~<]/g, '\\$&').replace(/\s+/g, ' ');
  const address = safeHrefOf(href)
    ?.replace(/[\s<>]/g, encodeURIComponent)
    .replace(/[()]/g, '\\$&');
  return address ? `[${label}](${address})` : label;
}

function safeHrefOf(value: unknown): string | null {
  const address = safeLinkAddress(textOf(value));
  return address === '' || address === REFUSED_ADDRESS ? null : address;
}
