import type { Attribute } from '@tiptap/core';
import { REFUSED_ADDRESS, safeLinkAddress } from '@velmora/core/markdown/safe-link-address';

/** An attribute's value as text. A body is outside input, so any attribute may hold a value of any type. */
export function textOf(value: unknown): string {
  return typeof value === 'string' || typeof value === 'number' ? String(value) : '';
}

/** A text attribute that stands in HTML under `htmlName`, only when it is set. */
export function textAttribute(name: string, htmlName: string): Attribute {
  return {
    default: null,
    parseHTML: (element) => element.getAttribute(htmlName),
    renderHTML: (attrs) => ({ [htmlName]: textOf(attrs[name]) || null }),
  };
}

/** The address of a block's anchor. One that would run a script is neither read nor written. */
export const HREF_ATTRIBUTE: Attribute = {
  default: null,
  parseHTML: (element) => safeHrefOf(element.getAttribute('href')),
  renderHTML: (attrs) => ({ href: safeHrefOf(attrs.href) }),
};

/** A block that is an anchor is exported as a plain link. */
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
