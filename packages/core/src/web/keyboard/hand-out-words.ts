/**
 * Makes the focused box report its words, as it does when it loses the focus. Call it when a key closes something, or
 * when the page is left: the box keeps the focus then, and what was typed last would be lost.
 */
export function handOutWordsInUse(): void {
  document.activeElement?.dispatchEvent(new Event('change', { bubbles: true }));
}
