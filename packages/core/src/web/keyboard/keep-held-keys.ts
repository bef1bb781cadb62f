import { listenToPageKeys } from './page-keys';

/** The keys that press, close or remove something. */
const ACTING_KEYS = new Set(['Enter', ' ', 'Escape', 'Backspace', 'Delete']);
const LINES = 'textarea, [contenteditable=true]';
const PRESSED_BY_KEYS = 'a, button, [role=button], [role=option], [role^=menuitem]';
/** Without a closed list, in which letters and spaces search for an item. */
const PRESSED_BY_SPACE = 'button:not([role=combobox]), [role=button], [type=checkbox], [type=radio]';
/** A longer pause ends a text that is being typed. */
const TYPING_PAUSE_MS = 1000;

/**
 * While a key is held down, the browser sends it again and again, even if the focus has moved. Only scrolling may
 * continue, and the text of the box in which the key was pressed may change. Otherwise, Enter would open a menu and also
 * choose its first item, a button would add many rows, and Escape would close one dialog after the other.
 *
 * If a person types while a button has the focus, their letters do nothing. So the spaces between their words must not
 * press the button.
 */
export function keepHeldKeys(): () => void {
  let typedInto: Element | null = null;
  let last: KeyboardEvent | null = null;
  const isBetweenWords = ({ key, target, timeStamp: at }: KeyboardEvent) =>
    key === ' ' &&
    last?.target === target &&
    /^\S$/.test(last.key) &&
    !(last.ctrlKey || last.metaKey || last.altKey) &&
    at - last.timeStamp < TYPING_PAUSE_MS &&
    (target as Element).matches(PRESSED_BY_SPACE);
  const mayRepeat = (key: string, target: Element) => {
    const box = target.closest(key === 'Enter' ? LINES : `input, ${LINES}`);
    if (!box) return key === ' ' && !target.closest(PRESSED_BY_KEYS);
    return key !== 'Escape' && box === typedInto;
  };
  const handle = (event: KeyboardEvent) => {
    const { key, repeat, target } = event;
    if (!(target instanceof Element)) return;
    // An Enter that picks from the open list of a text, such as that of "/", must not add lines to the text as well.
    const picks = key === 'Enter' && target.hasAttribute('aria-activedescendant');
    if (!repeat) typedInto = picks ? null : target.closest(`input, ${LINES}`);
    if (repeat ? ACTING_KEYS.has(key) && !mayRepeat(key, target) : isBetweenWords(event)) {
      event.preventDefault();
      event.stopImmediatePropagation();
    }
    last = event;
  };
  return listenToPageKeys('keydown', handle, { within: 'everywhere', capture: true });
}
