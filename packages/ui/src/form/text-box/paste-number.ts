import { pastedNumber } from '@velmora/core/form/pasted-number';
import type { ClipboardEvent } from 'react';

/** The browser would paste a loss as a gain: it drops the brackets of (1,250), and every minus but its own. */
export function pasteNumber(event: ClipboardEvent<HTMLInputElement>): void {
  if (event.currentTarget.type !== 'number') return;
  const text = event.clipboardData.getData('text/plain');
  const pasted = pastedNumber(text);
  if (pasted === text) return;
  event.preventDefault();
  // The only way that keeps the caret and the steps of 復原.
  document.execCommand('insertText', false, pasted);
}
