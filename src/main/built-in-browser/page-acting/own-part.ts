/** The entries of a list, a tree or a menu. Many hold further entries. */
export const ENTRIES = 'option, [role=option], [role=treeitem], [role^=menuitem]';

/**
 * Finds the element's first words, or its first picture if it has none. The middle of an element may be one of its
 * entries, or a button or an icon that deletes it. So words in those are only taken if there are no others.
 */
export const OWN_PART = `function () {
  const range = new Range();
  const partsOf = (node, isInButton) => {
    if (node !== this && node.matches?.('${ENTRIES}')) return [];
    isInButton ||= node !== this && !!node.matches?.('i, button, [role=button], [aria-hidden=true]');
    const inside = [...(node.shadowRoot ?? node).childNodes, ...(node.assignedNodes?.() ?? [])];
    if (node.assignedNodes || inside.some((part) => part instanceof Element))
      return inside.flatMap((part) => partsOf(part, isInButton));
    range.selectNode(node);
    const { left, width } = (node instanceof Element ? node : range).getBoundingClientRect();
    // A narrow menu shows only the icons of its entries, and scrolling to their words would hide those.
    const isShown = width > 1 && left < this.getBoundingClientRect().right && node.data?.trim() !== '';
    return isShown ? [{ node, flaws: isInButton + !/[\\p{L}\\p{N}]/u.test(node.textContent) }] : [];
  };
  return partsOf(this, false).sort((a, b) => a.flaws - b.flaws)[0]?.node ?? this;
}`;
