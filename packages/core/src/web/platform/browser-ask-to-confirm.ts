import type { AskToConfirm } from '../../platform/platform-interfaces';
import { cutText } from '../../text/cut-text';
import { toFoldedText } from '../../text/visible-text';

export function createBrowserAskToConfirm(
  confirm: (question: string) => boolean = (question) => window.confirm(question),
): AskToConfirm {
  return { ask: async (question) => confirm(wordsOfSystemBox(question)) };
}

const LONGEST_START = 300;
const LONGEST_END = 100;

/**
 * The text for a box of the operating system. It may contain names that other people have typed. A box grows with its
 * text until its buttons are below the screen, so the middle of a long text is left out.
 */
export function wordsOfSystemBox(text: string): string {
  const shown = toFoldedText(text);
  if (shown.length <= LONGEST_START + LONGEST_END) return shown;
  return cutText(shown, LONGEST_START, '…') + shown.slice(-LONGEST_END).replace(/^[\uDC00-\uDFFF]/, '');
}
