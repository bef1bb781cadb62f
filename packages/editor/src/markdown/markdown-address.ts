/** Returns an address in the form that is used in the parentheses of a Markdown link. */
export function markdownAddress(address: string): string {
  return escapeReferences(address.replace(/[\s<>]/g, encodeURIComponent).replace(/[\\()]/g, '\\$&'));
}

/** Returns the title of a link or a picture with a space before it, or an empty text. */
export function markdownTitle(title: string): string {
  return title && ` "${escapeReferences(title.replace(/["\\]/g, '\\$&').replace(/\s+/g, ' '))}"`;
}

/** Prevents a literal `&amp;` from being read as the character "&". */
export function escapeReferences(text: string): string {
  return text.replace(/&(?=#?\w+;)/g, '&amp;');
}
