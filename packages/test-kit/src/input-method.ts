import { cdp } from 'vitest/browser';

/** Types half a word through an input method, in place of what stood there; the empty text drops it. */
export function compose(text: string): Promise<unknown> {
  return cdp().send('Input.imeSetComposition', {
    text,
    selectionStart: text.length,
    selectionEnd: text.length,
  });
}

/** Takes the word that the input method offers. */
export function endComposing(text: string): Promise<unknown> {
  return cdp().send('Input.insertText', { text });
}
