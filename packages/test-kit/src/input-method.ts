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

/** The Enter by which a person takes a word. The input method keeps it, so no new line follows. */
export function pressEnterInComposition(): Promise<unknown> {
  return cdp().send('Input.dispatchKeyEvent', {
    type: 'rawKeyDown',
    key: 'Enter',
    code: 'Enter',
    windowsVirtualKeyCode: 13,
  });
}
