/** For the mouse-down of a part beside the editor: the focus and the selection stay where they are. */
export function keepFocus(event: { preventDefault(): void }): void {
  event.preventDefault();
}
