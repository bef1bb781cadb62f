/**
 * Lets the box in use hand out its words, as it would on losing the focus. A key, or a page that leaves, takes no focus
 * away, and the words would stay behind.
 */
export function handOutWordsInUse(): void {
  document.activeElement?.dispatchEvent(new Event('change', { bubbles: true }));
}
