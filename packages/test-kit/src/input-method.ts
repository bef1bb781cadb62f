import { cdp } from 'vitest/browser';

/** Types an unfinished word with an input method, replacing the previous one. An empty text cancels the word. */
export function compose(text: string): Promise<unknown> {
  return cdp().send('Input.imeSetComposition', {
    text,
    selectionStart: text.length,
    selectionEnd: text.length,
  });
}

/** Finishes the word that is being typed with the input method. */
export function endComposing(text: string): Promise<unknown> {
  return cdp().send('Input.insertText', { text });
}

/** The first key of a composition, before the word begins. */
export const pressKeyOfInputMethod = (): Promise<unknown> =>
  cdp().send('Input.dispatchKeyEvent', { type: 'rawKeyDown', key: 'Process', windowsVirtualKeyCode: 229 });

/** Presses the Enter key that accepts the word of an input method. It does not insert a new line. */
export const pressEnterInComposition = (): Promise<unknown> => sendEnter('rawKeyDown');

/** Releases that Enter key, after the word was accepted. */
export const releaseEnter = (): Promise<unknown> => sendEnter('keyUp');

function sendEnter(type: 'rawKeyDown' | 'keyUp'): Promise<unknown> {
  return cdp().send('Input.dispatchKeyEvent', {
    type,
    key: 'Enter',
    code: 'Enter',
    windowsVirtualKeyCode: 13,
  });
}
