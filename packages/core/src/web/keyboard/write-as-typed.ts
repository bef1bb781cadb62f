type TextBox = HTMLInputElement | HTMLTextAreaElement;

/**
 * Puts text in place of what is selected in the box that has the focus. Several lines are put in as a whole, because the
 * browser inserts them one by one: thousands take minutes, only the last one can be undone, and the box scrolls up.
 */
export function insertText(page: Document, text: string): boolean {
  const box = page.activeElement;
  if (!text.includes('\n') || !(box instanceof HTMLTextAreaElement) || box.readOnly || box.maxLength >= 0)
    return page.execCommand(text ? 'insertText' : 'delete', false, text);
  box.setRangeText(text, box.selectionStart, box.selectionEnd, 'end');
  return box.dispatchEvent(new InputEvent('input', { inputType: 'insertText', bubbles: true }));
}

/**
 * Replaces the text of a box as if the person had typed it, so that they can undo it. Returns false if the browser refuses,
 * as for a box that is read-only. Must not be called while React draws, because React would then change the text back.
 */
export function writeAsTyped(box: TextBox, text: string): boolean {
  box.focus();
  if (box.ownerDocument.activeElement !== box) return false;
  noteTextBefore(box, 'insertReplacementText');
  box.select();
  return insertText(box.ownerDocument, text);
}

/** Puts text in place of what the person is pasting into the box. They can undo it, and the box reports its new text. */
export function pasteInstead(box: TextBox, text: string): void {
  noteTextBefore(box, 'insertFromPaste');
  box.ownerDocument.execCommand('insertText', false, text);
}

/** `execCommand` does not send this event, by which `keepUndoInBox` learns the former text. */
const noteTextBefore = (box: TextBox, inputType: string) =>
  box.dispatchEvent(new InputEvent('beforeinput', { inputType, bubbles: true }));
