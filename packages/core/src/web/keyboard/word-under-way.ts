import { createListeners } from '../../async/listeners';

/** The box in which an input method is composing a word. */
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

/** Whether an input method is composing a word on this page. Node.js has none. */
export function isWordUnderWay(): boolean {
  // A box that is removed in the middle of a word never reports its end.
  return box !== null && box === document.activeElement;
}

/** Hears when a word begins or ends. Returns the function that unsubscribes the listener. */
export const onWordChange = changes.on;

/** Hears each end of a word. Returns the function that unsubscribes the listener. */
export const onWordEnd = (listener: () => void): (() => void) =>
  onWordChange(() => {
    if (!isWordUnderWay()) listener();
  });

/** Writes into a box at once, or when the word has ended: whatever is written in its middle would double it. */
export function afterWord(write: () => void): void {
  if (!isWordUnderWay()) return write();
  const unsubscribe = onWordEnd(() => {
    unsubscribe();
    write();
  });
}
