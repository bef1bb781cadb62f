type TextBox = HTMLInputElement | HTMLTextAreaElement;

/**
 * Replaces the text of a box as if the person had typed it, so that they can undo it. Returns false if the browser refuses,
 * as for a box that is read-only. Must not be called while React draws, because React would then change the text back.
 */
export function writeAsTyped(box: TextBox, text: string): boolean {
  box.focus();
  if (box.ownerDocument.activeElement !== box) return false;
  noteTextBefore(box, 'insertReplacementText');
  box.select();
  return box.ownerDocument.execCommand(text ? 'insertText' : 'delete', false, text);
}

/** Puts text in place of what the person is pasting into the box. They can undo it, and the box reports its new text. */
export function pasteInstead(box: TextBox, text: string): void {
  noteTextBefore(box, 'insertFromPaste');
  box.ownerDocument.execCommand('insertText', false, text);
}

/** `execCommand` does not send this event, by which `keepUndoInBox` learns the former text. */
const noteTextBefore = (box: TextBox, inputType: string) =>
  box.dispatchEvent(new InputEvent('beforeinput', { inputType, bubbles: true }));
