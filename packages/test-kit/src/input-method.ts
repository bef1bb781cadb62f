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
export const pressEnterInComposition = (): Promise<unknown> => sendEnter('rawKeyDown');

/** The same key let go, when the word has ended already. */
export const releaseEnter = (): Promise<unknown> => sendEnter('keyUp');

function sendEnter(type: 'rawKeyDown' | 'keyUp'): Promise<unknown> {
  return cdp().send('Input.dispatchKeyEvent', {
    type,
    key: 'Enter',
    code: 'Enter',
    windowsVirtualKeyCode: 13,
  });
}
