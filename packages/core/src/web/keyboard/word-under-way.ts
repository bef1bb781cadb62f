/** The box in which an input method is composing a word. */
let box: EventTarget | null = null;

if (typeof document !== 'undefined') {
  document.addEventListener('compositionstart', ({ target }) => void (box = target), true);
  document.addEventListener('compositionend', () => void (box = null), true);
}

/** Whether an input method is composing a word on this page. Node.js has none. */
export function isWordUnderWay(): boolean {
  // A box that is removed in the middle of a word never reports its end.
  return box !== null && box === document.activeElement;
}
