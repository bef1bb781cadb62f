/**
 * Makes the focused text box save its text as if it had lost the focus. Needed when the program closes the box, because
 * it then gets no such event.
 */
export function endTyping(): void {
  const box = document.activeElement;
  if (!(box instanceof HTMLInputElement || box instanceof HTMLTextAreaElement)) return;
  box.dispatchEvent(new FocusEvent('focusout', { bubbles: true }));
}
