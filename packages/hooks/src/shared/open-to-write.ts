import { firstBoxIn, textBoxesIn, writeIn } from '@velmora/core/web/first-box';
import { flushSync } from 'react-dom';

/** The places in which a person writes beside a list, as selectors. */
export const CHAT = 'main [data-test="send-box"]';
export const THREAD = '[data-thread-of] [data-test="send-box"]';

/**
 * Opens a place to write in, and puts the caret into its first text box before the next key is pressed. Call it in the
 * handler of the press. With `replaces`, the next key replaces the text in that box, such as the name that a new thing
 * has got from the program.
 */
export function openToWrite(open: () => void, place: string, { replaces = false } = {}): void {
  flushSync(open);
  const dialog = document.activeElement?.closest('[role=dialog]');
  // The place may have opened with a dialog in front of it.
  if (dialog && !dialog.querySelector(place)) return;
  const box = boxOfPlace(place);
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

export function writeInPlace(place: string): void {
  const box = boxOfPlace(place);
  if (box) writeIn(box);
}

const boxOfPlace = (place: string) => firstBoxIn(document.querySelector(place));

function writeOver(box: HTMLElement): void {
  writeIn(box);
  document.execCommand('selectAll');
}
