/**
 * Replaces the text of a box as if the person had typed it, so that they can undo it. Returns false if the browser refuses,
 * as for a box that is read-only. Must not be called while React draws, because React would then change the text back.
 */
export function writeAsTyped(box: HTMLInputElement | HTMLTextAreaElement, text: string): boolean {
  box.focus();
  if (box.ownerDocument.activeElement !== box) return false;
  // `execCommand` does not send this event, by which `keepUndoInBox` learns the former text.
  box.dispatchEvent(new InputEvent('beforeinput', { inputType: 'insertReplacementText', bubbles: true }));
  box.select();
  return box.ownerDocument.execCommand(text ? 'insertText' : 'delete', false, text);
}
