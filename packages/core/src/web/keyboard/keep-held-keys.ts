import { listenToPageKeys } from './page-keys';

/** The keys that press, close or remove something. */
const ACTING_KEYS = new Set(['Enter', ' ', 'Escape', 'Backspace', 'Delete']);
const LINES = 'textarea, [contenteditable=true]';
const PRESSED_BY_KEYS = 'a, button, [role=button], [role=option], [role^=menuitem]';
/** Without a closed list, in which letters and spaces search for an item. */
const PRESSED_BY_SPACE = 'button:not([role=combobox]), [role=button], [type=checkbox], [type=radio]';
/** The second of two presses of Enter that are closer together is meant for the same thing as the first. */
const DOUBLE_PRESS_MS = 500;
/** After a longer pause, a space is meant for the button. */
const TYPING_PAUSE_MS = 1000;

/**
 * While a key is held down, the browser sends it again and again, even if the focus has moved. Only scrolling may
 * continue, and the text of the box in which the key was pressed may change. Otherwise, Enter would open a menu and also
 * choose its first item, a button would add many rows, and Escape would close one dialog after the other.
 *
 * If a person types while a button has the focus, their letters do nothing. So the spaces between their words must not
 * press the button, which could start a workflow several times. If they press Enter twice in a text box, the first one
 * may close the dialog, and the second one must not press the button that has the focus then, which opens it again.
 */
export function keepHeldKeys(): () => void {
  let typedInto: Element | null = null;
  /** The element that got a letter with the last key, if any, and when. */
  let hasLetter: Element | null = null;
  let letterAt = 0;
  /** When Enter was pressed in a text box, if no other key has followed. */
  let enteredAt = -Infinity;
  const mayRepeat = (key: string, target: Element) => {
    const box = target.closest(key === 'Enter' ? LINES : `input, ${LINES}`);
    if (!box) return key === ' ' && !target.closest(PRESSED_BY_KEYS);
    return key !== 'Escape' && box === typedInto;
  };
  const handle = (event: KeyboardEvent) => {
    const { key, repeat, target, timeStamp: at } = event;
    if (!(target instanceof Element)) return;
    const box = target.closest(`input, ${LINES}`);
    const isTyping = hasLetter === target && at - letterAt < TYPING_PAUSE_MS;
    const isBetweenWords = key === ' ' && isTyping && target.matches(PRESSED_BY_SPACE);
    const isSecondEnter = key === 'Enter' && !box && at - enteredAt < DOUBLE_PRESS_MS;
    hasLetter = /^\S$/.test(key) && !(event.ctrlKey || event.metaKey || event.altKey) ? target : null;
    letterAt = at;
    if (key !== 'Enter') enteredAt = -Infinity;
    else if (box) enteredAt = at;
    // An Enter that picks from the open list of a text, such as that of "/", must not add lines to the text as well.
    const picks = key === 'Enter' && target.hasAttribute('aria-activedescendant');
    if (!repeat) typedInto = picks ? null : box;
    if (repeat ? ACTING_KEYS.has(key) && !mayRepeat(key, target) : isBetweenWords || isSecondEnter) {
      event.preventDefault();
      event.stopImmediatePropagation();
    }
  };
  return listenToPageKeys('keydown', handle, { within: 'everywhere', capture: true });
}
