import { firstBoxIn, textBoxesIn, writeIn } from '@velmora/core/web/first-box';
import { flushSync } from 'react-dom';

/** The selectors of the text boxes in which people write messages: that of a chat, and that of a thread. */
export const CHAT = 'main [data-test="send-box"]';
export const THREAD = '[data-thread-of] [data-test="send-box"]';

/**
 * Calls `open`, and puts the caret into the first text box of the element that `selector` finds then. Call it in the
 * handler of the press, so that this is done before the next key is pressed. With `replaces`, the next key replaces the
 * text in that box, such as the name that the program has given to a new item.
 */
export function openToWrite(open: () => void, selector: string, { replaces = false } = {}): void {
  flushSync(open);
  const dialog = document.activeElement?.closest('[role=dialog]');
  // `open` may also have opened a dialog in front of the element.
  if (dialog && !dialog.querySelector(selector)) return;
  const box = boxIn(selector);
  if (!box) return;
  if (replaces) writeOver(box);
  else writeIn(box);
}

/**
 * Adds a row to a form, and puts the caret into the first text box of that row before the next key is pressed. Otherwise
 * the letters would be lost, and a space would press the button again or the next one. They replace what the form has
 * filled in, such as the usual number of seconds.
 */
export function addToWrite(add: () => void, form: Element | null): void {
  const before = textBoxesIn(form);
  flushSync(add);
  const added = textBoxesIn(form).find((box) => !before.includes(box));
  if (added) writeOver(added);
}

export function startWritingIn(selector: string): void {
  const box = boxIn(selector);
  if (box) writeIn(box);
}

const boxIn = (selector: string) => firstBoxIn(document.querySelector(selector));

function writeOver(box: HTMLElement): void {
  writeIn(box);
  document.execCommand('selectAll');
}
