/**
 * Has the box that somebody types in save its words as if it had lost the focus. The program may close the box with the
 * focus still in it, and then no box hears of that.
 */
export function endTyping(): void {
  const box = document.activeElement;
  if (!(box instanceof HTMLInputElement || box instanceof HTMLTextAreaElement)) return;
  box.dispatchEvent(new FocusEvent('focusout', { bubbles: true }));
}
