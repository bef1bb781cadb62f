import { listenToPageKeys } from '../keyboard/page-keys';
import { isSameSubject, pressedSubject } from './pressed-subject';

/** The keys that press, close or remove something. */
const ACTING_KEYS = new Set(['Enter', ' ', 'Escape', 'Backspace', 'Delete']);
const LINES = 'textarea, [contenteditable=true]';
const PRESSED_BY_KEYS = 'a, button, [role=button], [role=option], [role^=menuitem]';

/**
 * The first click of a double click may remove a row or open something under the pointer. The second click would then
 * press the button of the next row, which has moved to the same place. So further clicks only have an effect on the
 * control that received the first one. A control must have a different React key in each row, because React would
 * otherwise reuse the old button for the next row.
 */
export function keepClickBurst(page: Window): () => void {
  let first: Element | null = null;
  let focusedBefore: Element | null = null;

  const isMeantFor = ({ type }: Event, subject: Element | null) => {
    // A double click on a link would open two windows of the browser.
    if (type === 'click' && subject?.matches('a')) return false;
    if (isSameSubject(first, subject)) return true;
    // The first click may have opened a text box, such as that of a table's cell. The next ones select its text.
    const { activeElement } = page.document;
    return type === 'mousedown' && subject === activeElement && subject !== focusedBefore;
  };

  const handle = (event: MouseEvent) => {
    // Clicks by the keyboard or by a script have a `detail` of 0.
    if (event.detail === 0 || !(event.target instanceof Element)) return;
    const subject = pressedSubject(event.target);
    // Some menu items act when they are pressed, and have disappeared before there is a click.
    if (event.detail === 1 && event.type === 'mousedown') {
      first = subject;
      focusedBefore = page.document.activeElement;
    }
    if (event.detail === 1 || isMeantFor(event, subject)) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  };

  /**
   * While a key is held down, the browser sends it again and again, even if the focus has moved. Only typing, deleting
   * and scrolling may continue, and text only changes in the element where the key was pressed. Otherwise, Enter would
   * open a menu and also choose its first item, a button would add many rows, and Escape would close one dialog after
   * the other.
   */
  let typedInto: Element | null = null;
  const mayRepeat = (key: string, subject: Element | null) => {
    if (key === 'Escape') return false;
    if (key === 'Enter' && !subject?.matches(LINES)) return false;
    if (key === ' ' && !subject?.matches(`input, ${LINES}`)) return !subject?.matches(PRESSED_BY_KEYS);
    return isSameSubject(typedInto, subject);
  };
  const handleKey = (event: KeyboardEvent) => {
    const subject = event.target instanceof Element ? pressedSubject(event.target) : null;
    // An Enter that picks from the open list of a text, such as that of "/", must not add lines to the text as well.
    const picks = event.key === 'Enter' && subject?.hasAttribute('aria-activedescendant');
    // Keys that an input method handles count too: when Backspace has deleted an unfinished word, it continues with the
    // text.
    if (!event.repeat) typedInto = picks ? null : subject;
    if (!event.repeat || !ACTING_KEYS.has(event.key) || mayRepeat(event.key, subject)) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  };

  const types = ['mousedown', 'click', 'dblclick'] as const;
  for (const type of types) page.addEventListener(type, handle, true);
  const stopKeys = listenToPageKeys('keydown', handleKey, { within: 'everywhere', capture: true });
  return () => {
    stopKeys();
    for (const type of types) page.removeEventListener(type, handle, true);
  };
}
