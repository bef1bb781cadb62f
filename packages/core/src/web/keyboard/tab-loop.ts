import { isImeKey } from './ime-key';

/**
 * On a Tab that nobody took: from the card's last control it goes on to the first. With Shift it goes from the first,
 * or from the card itself, which has the focus at first, to the last.
 */
export function loopTab(event: KeyboardEvent, card: HTMLElement): void {
  if (event.key !== 'Tab' || event.defaultPrevented || isImeKey(event)) return;
  if (event.altKey || event.ctrlKey || event.metaKey) return;

  const elements = [...card.querySelectorAll<HTMLElement>('*')];
  const first = elements.find(isTabStop);
  const last = elements.findLast(isTabStop);
  const [end, start] = event.shiftKey ? [first, last] : [last, first];
  const isOnCard = event.shiftKey && document.activeElement === card;
  if (!start || (!isOnCard && document.activeElement !== end)) return;
  event.preventDefault();
  start.focus();
}

/** Moves the focus from an editor, which keeps Tab for its own use, to the control after it, or before it with Shift. */
export function tabPast(editor: HTMLElement, { shiftKey }: KeyboardEvent): void {
  const side = shiftKey ? Node.DOCUMENT_POSITION_PRECEDING : Node.DOCUMENT_POSITION_FOLLOWING;
  const scope = editor.closest('[role=dialog]') ?? document.body;
  const stops = [...scope.querySelectorAll<HTMLElement>('*')].filter(
    (element) => !editor.contains(element) && isTabStop(element) && !element.closest('[inert]'),
  );
  const beside = stops.filter((element) => editor.compareDocumentPosition(element) & side);
  // Past the last control it goes on with the first, as Tab does.
  const next = shiftKey ? (beside.at(-1) ?? stops.at(-1)) : (beside[0] ?? stops[0]);
  next?.focus();
}

function isTabStop(element: HTMLElement): boolean {
  return (
    element.tabIndex >= 0 &&
    !element.matches(':disabled') &&
    element.checkVisibility({ visibilityProperty: true })
  );
}
