/** For `mousedown` on controls beside the editor: the focus and the selection stay in the editor. */
export function keepFocus(event: { preventDefault(): void }): void {
  event.preventDefault();
}
