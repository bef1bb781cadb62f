/**
 * Makes the focused box report its words, as it does when it loses the focus. Needed before a shortcut, or before the
 * page is left: the box keeps the focus then, and what was typed last would be missing.
 */
export function handOutWordsInUse(): void {
  document.activeElement?.dispatchEvent(new Event('change', { bubbles: true }));
}
