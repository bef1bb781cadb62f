import { DOUBLE_PRESS_MS } from '../press/at-press';
import { listenToPageKeys } from './page-keys';

/** The keys that press, close or remove something. */
const ACTING_KEYS = new Set(['Enter', ' ', 'Escape', 'Backspace', 'Delete']);
const LINES = 'textarea, [contenteditable=true]';
const PRESSED_BY_KEYS = 'a, button, [role=button], [role=option], [role^=menuitem]';
/** In a closed list, letters and spaces search for an item. */
const BUTTON = 'button:not([role=combobox])';

/**
 * While a key is held down, the browser sends it again and again, even if the focus has moved. Only scrolling may
 * continue, and the text of the box in which the key was pressed may change. Otherwise, Enter would open a menu and also
 * choose its first item, a button would add many rows, and Escape would close one dialog after the other.
 *
 * The same holds for a double press of Enter in a text box whose dialog the first press has closed. The second one would
 * press the button that has the focus then, which opens the dialog again.
 *
 * If a person types while a button has the focus, such as after a press on 「執行」, their letters do nothing. So the
 * spaces between their words must not press it again.
 */
export function keepHeldKeys(): () => void {
  /** The last press of a key, and the text that the key may go on changing. */
  let last = { key: '', target: null as Element | null, text: null as Element | null, at: 0 };
  const handle = (event: KeyboardEvent) => {
    const { key, repeat, target, timeStamp: at } = event;
    if (!(target instanceof Element)) return;
    const text = target.closest(key === 'Enter' ? LINES : `input, ${LINES}`);
    const isSecondEnter =
      key === 'Enter' &&
      last.key === key &&
      last.target?.isConnected === false &&
      last.target.matches('[role$=dialog] input');
    const isBetweenWords = key === ' ' && /^\S$/.test(last.key) && last.target === target;
    const isQuick = at - last.at < DOUBLE_PRESS_MS;
    if (!repeat && !(isQuick && target.matches(BUTTON) && (isSecondEnter || isBetweenWords))) {
      // An Enter that picks from the open list of a text, such as that of "/", must not add lines to the text as well.
      const picks = key === 'Enter' && target.hasAttribute('aria-activedescendant');
      last = { key, target, text: picks ? null : text, at };
      return;
    }
    const scrolls = key === ' ' && !target.closest(PRESSED_BY_KEYS);
    if (!ACTING_KEYS.has(key) || (text ? text === last.text && key !== 'Escape' : scrolls)) return;
    if (!repeat && import.meta.env.DEV)
      console.debug('A key had no effect, because it belongs to what was typed before:', target);
    event.preventDefault();
    event.stopImmediatePropagation();
  };
  return listenToPageKeys('keydown', handle, { within: 'everywhere', capture: true });
}
