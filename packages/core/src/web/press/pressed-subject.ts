import { currentElementOf } from '../keyboard/current-element';

/** Without the elements that are only focused so that the next Tab starts there. */
const CONTROL =
  'a, button, input, select, textarea, summary, label, canvas, [role=application], [tabindex]:not([role$=dialog], [role=menu], [data-kept-focus]), [role=option], [role^=menuitem], [contenteditable=true]';

export function controlAt(target: Element): Element | null {
  const control = target.closest(CONTROL);
  return (control instanceof HTMLLabelElement && control.control) || control;
}

/**
 * The element for which a press is meant: the control under the pointer, or else the card or row around it, if that can
 * be pressed anywhere. Such a card may have no role, so it is recognised by its cursor. Null if there is neither.
 */
export function pressedSubject(target: Element): Element | null {
  const control = controlAt(target);
  let area: Element | null = null;
  let at: Element | null = target;
  while (at && getComputedStyle(at).cursor === 'pointer') {
    area = at;
    at = at.parentElement;
  }
  return area && control?.contains(area) ? area : (control ?? area);
}

/** Whether `now` is the element that was `before`, or has taken its place because a list was drawn again. */
export const isSameSubject = (before: Element | null | undefined, now: Element | null): boolean =>
  before === now || (before instanceof HTMLElement && now !== null && now === currentElementOf(before));
