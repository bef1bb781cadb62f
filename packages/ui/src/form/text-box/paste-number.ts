import { pastedNumber } from '@velmora/core/form/pasted-number';
import type { ClipboardEvent } from 'react';

/**
 * Browsers would paste (1,250) as a positive amount, and 3~5 as 35, because they only remove the characters that are no
 * part of a number. A text that is not one number changes nothing.
 */
export function pasteNumber(event: ClipboardEvent<HTMLInputElement>): void {
  if (event.currentTarget.type !== 'number') return;
  event.preventDefault();
  const pasted = pastedNumber(event.clipboardData.getData('text/plain'));
  // Only this command keeps the caret and the undo history.
  if (pasted !== null) document.execCommand('insertText', false, pasted);
}
