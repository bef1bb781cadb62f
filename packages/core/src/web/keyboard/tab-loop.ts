import { isImeKey } from './ime-key';

/** On a Tab that nobody took: from the card's last control it goes on to the first, and back with Shift. */
export function loopTab(event: KeyboardEvent, card: HTMLElement): void {
  if (event.key !== 'Tab' || event.defaultPrevented || isImeKey(event)) return;
  if (event.altKey || event.ctrlKey || event.metaKey) return;

  const elements = [...card.querySelectorAll<HTMLElement>('*')];
  const first = elements.find(isTabStop);
  const last = elements.findLast(isTabStop);
  const [end, start] = event.shiftKey ? [first, last] : [last, first];
  if (!start || document.activeElement !== end) return;
  event.preventDefault();
  start.focus();
}

function isTabStop(element: HTMLElement): boolean {
  return (
    element.tabIndex >= 0 &&
    !element.matches(':disabled') &&
    element.checkVisibility({ visibilityProperty: true })
  );
}
