/** An address as it stands in the parentheses of a Markdown link. */
export function markdownAddress(address: string): string {
  return escapeReferences(address.replace(/[\s<>]/g, encodeURIComponent).replace(/[\\()]/g, '\\$&'));
}

/** A link's or picture's title with the blank before it, or nothing. */
export function markdownTitle(title: string): string {
  return title && ` "${escapeReferences(title.replace(/["\\]/g, '\\$&').replace(/\s+/g, ' '))}"`;
}

/** Keeps a written `&amp;` from being read as its character. */
export function escapeReferences(text: string): string {
  return text.replace(/&(?=#?\w+;)/g, '&amp;');
}
