/**
 * Fires the `change` event of the focused text box. Call this when a key closes something or the person leaves the
 * page, because the box keeps its focus then, and the last typed text would be lost.
 */
export function fireFocusedChange(): void {
  document.activeElement?.dispatchEvent(new Event('change', { bubbles: true }));
}
