import { pastedNumber } from '@velmora/core/form/pasted-number';
import { pasteInstead } from '@velmora/core/web/keyboard/write-as-typed';
import type { ClipboardEvent } from 'react';

/**
 * Browsers would paste (1,250) as a positive amount, and 3~5 as 35, because they only remove the characters that are no
 * part of a number. A text that is not one number changes nothing.
 */
export function pasteNumber(event: ClipboardEvent<HTMLInputElement>): void {
  if (event.currentTarget.type !== 'number') return;
  event.preventDefault();
  const pasted = pastedNumber(event.clipboardData.getData('text/plain'));
  if (pasted !== null) pasteInstead(event.currentTarget, pasted);
}
