/** The entries of a list, a tree or a menu. Many hold further entries. */
export const ENTRIES = 'option, [role=option], [role=treeitem], [role^=menuitem]';
export const LINKS_AND_BUTTONS = 'a[href], button, [role=link], [role=button]';

/**
 * Finds the element's first words, or else its first picture. Its middle may be another element that does something
 * else, such as an entry, a button or an icon that deletes it. If it has nothing of its own, this returns the element.
 */
export const OWN_PART = `function () {
  if (this.isContentEditable) return this;
  // What an entry or a tab does is often done by a link or a button that it holds.
  const others = this.matches('[role=tab], ${ENTRIES}') ? '${ENTRIES}' : '${ENTRIES}, ${LINKS_AND_BUTTONS}';
  const range = new Range();
  const partsOf = (node, isInIcon) => {
    if (node !== this && node.matches?.(others)) return [];
    isInIcon ||= node !== this && !!node.matches?.('i, button, [role=button], [aria-hidden=true]');
    const inside = [...(node.shadowRoot ?? node).childNodes, ...(node.assignedNodes?.() ?? [])];
    if (node.assignedNodes || inside.some((part) => part instanceof Element))
      return inside.flatMap((part) => partsOf(part, isInIcon));
    range.selectNode(node);
    const { left, width } = (node instanceof Element ? node : range).getBoundingClientRect();
    // A narrow menu shows only the icons of its entries, and scrolling to their words would hide those.
    const isShown = width > 1 && left < this.getBoundingClientRect().right && node.data?.trim() !== '';
    return isShown ? [{ node, flaws: isInIcon + !/[\\p{L}\\p{N}]/u.test(node.textContent) }] : [];
  };
  return partsOf(this, false).sort((a, b) => a.flaws - b.flaws)[0]?.node ?? this;
}`;
