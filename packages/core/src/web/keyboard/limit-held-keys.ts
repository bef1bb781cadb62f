import { SAME_ACT_MS } from '../press/at-press';
import { listenToPageKeys } from './page-keys';

/** The keys that press, close or remove something. */
const ACTING_KEYS = new Set(['Enter', ' ', 'Escape', 'Backspace', 'Delete']);
const LINES = 'textarea, [contenteditable=true]';
const PRESSED_BY_KEYS = 'a, button, [role=button], [role=option], [role^=menuitem]';

/**
 * While a key is held down, the browser sends it again and again, even if the focus has moved. Only scrolling may
 * continue, and the text of the box in which the key was pressed may change. Otherwise, Enter would open a menu and also
 * choose its first item, a button would add many rows, and Escape would close one dialog after the other.
 *
 * Nor does a key press a button on which somebody has typed words, such as the closed cell of a table, until they have
 * ended them with Enter, press the space bar once more after a moment, or have gone somewhere else. The same holds for a
 * moment after a first Enter has closed the dialog in which they typed.
 */
export function limitHeldKeys(): () => void {
  /** The last press of a key, the text that the key may go on changing, and whether it was part of typed words. */
  let last = { target: null as Element | null, text: null as Element | null, isTyped: false, at: 0 };
  let typedOn: Element | null = null;
  /** When the first space behind the last letter was held back. */
  let firstSpaceAt = Infinity;
  const handle = (event: KeyboardEvent) => {
    const { key, repeat, target, timeStamp: at } = event;
    if (!(target instanceof Element)) return;
    const text = target.closest(key === 'Enter' ? LINES : `input, ${LINES}`);
    const hasClosed = last.isTyped && !last.target?.isConnected && at - last.at < SAME_ACT_MS;
    if (key === ' ' && !repeat && at - firstSpaceAt > SAME_ACT_MS) typedOn = null;
    const followsWords = typedOn === target || hasClosed;
    // In a closed list, letters and spaces search for an item.
    const presses = (key === 'Enter' || key === ' ') && target.matches('button:not([role=combobox])');
    if (!repeat && !(presses && followsWords)) {
      // An Enter that picks from the open list of a text, such as that of "/", must not add lines to the text as well.
      const picks = key === 'Enter' && target.hasAttribute('aria-activedescendant');
      const isLetter = /^\S$/.test(key) && !event.ctrlKey && !event.metaKey && !event.altKey;
      if (isLetter) {
        typedOn = target;
        firstSpaceAt = Infinity;
      }
      const isTyped = key === 'Enter' ? target.matches('[role$=dialog] input') : isLetter;
      last = { target, text: picks ? null : text, isTyped, at };
      return;
    }
    const scrolls = key === ' ' && !target.closest(PRESSED_BY_KEYS);
    if (!ACTING_KEYS.has(key) || (text ? text === last.text && key !== 'Escape' : scrolls)) return;
    if (!repeat && import.meta.env.DEV)
      console.debug('A key had no effect, because it belongs to what was typed before:', target);
    // A question may have opened while they typed. The next Enter answers it.
    if (key === 'Enter' && !repeat) typedOn = null;
    if (key === ' ') firstSpaceAt = Math.min(firstSpaceAt, at);
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  const listening = new AbortController();
  const options = { capture: true, signal: listening.signal };
  addEventListener('focusin', () => (typedOn = null), options);
  const goOn = () => {
    typedOn = null;
    last.isTyped = false;
  };
  addEventListener('pointerdown', goOn, options);
  const stop = listenToPageKeys('keydown', handle, { within: 'everywhere', capture: true });
  return () => {
    stop();
    listening.abort();
  };
}
