import { isImeKey } from './ime-key';

/**
 * Keeps Tab within a dialog: from the last control it moves to the first, and with Shift from the first to the last.
 * The dialog itself has the focus at first, and nothing has it while a pressed button is disabled during its request.
 */
export function loopTab(event: KeyboardEvent, card: HTMLElement): void {
  if (event.key !== 'Tab' || event.defaultPrevented || isImeKey(event)) return;
  if (event.altKey || event.ctrlKey || event.metaKey) return;

  // From here, the browser moves the focus to the first control.
  if (document.activeElement === document.body) card.focus({ preventScroll: true });
  const elements = [...card.querySelectorAll<HTMLElement>('*')];
  const first = elements.find(isTabStop);
  const last = elements.findLast(isTabStop);
  const [end, start] = event.shiftKey ? [first, last] : [last, first];
  const isOnCard = event.shiftKey && document.activeElement === card;
  if (!start || (!isOnCard && document.activeElement !== end)) return;
  event.preventDefault();
  start.focus();
}

/**
 * For an editor in which Tab has another function. Moves the focus to the next control after it, or with Shift to the
 * one before it.
 */
export function tabPast(editor: HTMLElement, { shiftKey }: KeyboardEvent): void {
  const side = shiftKey ? Node.DOCUMENT_POSITION_PRECEDING : Node.DOCUMENT_POSITION_FOLLOWING;
  const scope = editor.closest('[role=dialog]') ?? document.body;
  const stops = [...scope.querySelectorAll<HTMLElement>('*')].filter(
    (element) => !editor.contains(element) && isTabStop(element),
  );
  const beside = stops.filter((element) => editor.compareDocumentPosition(element) & side);
  // After the last control it continues with the first.
  const next = shiftKey ? (beside.at(-1) ?? stops.at(-1)) : (beside[0] ?? stops[0]);
  next?.focus();
}

function isTabStop(element: HTMLElement): boolean {
  return (
    element.tabIndex >= 0 &&
    !element.matches(':disabled') &&
    !element.closest('[inert]') &&
    element.checkVisibility({ visibilityProperty: true })
  );
}
