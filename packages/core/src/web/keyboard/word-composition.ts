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
export function isComposing(): boolean {
  // If a text box is removed while a word is being composed, there is no event for its end.
  return box !== null && box === document.activeElement;
}

/** Calls the listener when a composition begins or ends. Returns the function that unsubscribes. */
export const onCompositionChange = changes.on;

/** Calls the listener when a composition ends. Returns the function that unsubscribes. */
export const onCompositionEnd = (listener: () => void): (() => void) =>
  onCompositionChange(() => {
    if (!isComposing()) listener();
  });

/**
 * Runs `write` at once, or when the current composition has ended. Changing a text box while a word is being composed would
 * insert the word twice.
 */
export function afterComposition(write: () => void): void {
  if (!isComposing()) return write();
  const unsubscribe = onCompositionEnd(() => {
    unsubscribe();
    write();
  });
}
