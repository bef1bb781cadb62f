import { pastedNumber } from '@velmora/core/form/pasted-number';
import type { ClipboardEvent } from 'react';

/**
 * Browsers would paste a negative amount as a positive one, because they remove the brackets of (1,250) and every minus
 * sign except for "-".
 */
export function pasteNumber(event: ClipboardEvent<HTMLInputElement>): void {
  if (event.currentTarget.type !== 'number') return;
  const text = event.clipboardData.getData('text/plain');
  const pasted = pastedNumber(text);
  if (pasted === text) return;
  event.preventDefault();
  // Only this command keeps the caret and the undo history.
  document.execCommand('insertText', false, pasted);
}
