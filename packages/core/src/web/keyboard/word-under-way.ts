import { createListeners } from '../../async/listeners';

/** The text box in which an input method is composing a word. */
let box: EventTarget | null = null;
const changes = createListeners();

function compose(next: EventTarget | null): void {
  box = next;
  changes.tell();
}

if (typeof document !== 'undefined') {
  document.addEventListener('compositionstart', ({ target }) => compose(target), true);
  document.addEventListener('compositionend', () => compose(null), true);
}

/** Whether an input method is composing a word on this page. Always false in Node.js. */
export function isWordUnderWay(): boolean {
  // If a text box is removed while a word is being composed, there is no event for its end.
  return box !== null && box === document.activeElement;
}

/** Calls the listener when a word begins or ends. Returns the function that unsubscribes. */
export const onWordChange = changes.on;

/** Calls the listener when a word ends. Returns the function that unsubscribes. */
export const onWordEnd = (listener: () => void): (() => void) =>
  onWordChange(() => {
    if (!isWordUnderWay()) listener();
  });

/**
 * Runs `write` at once, or when the current word has ended. Changing a text box while a word is being composed would
 * insert the word twice.
 */
export function afterWord(write: () => void): void {
  if (!isWordUnderWay()) return write();
  const unsubscribe = onWordEnd(() => {
    unsubscribe();
    write();
  });
}
