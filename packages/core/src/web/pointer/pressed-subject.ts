import { currentElementOf } from '../keyboard/current-element';

const CONTROL =
  'a, button, input, select, textarea, summary, label, [tabindex], [role=option], [role^=menuitem], [contenteditable=true]';

/** The element for which a press is meant: the control under the pointer, or else the page or dialog around it. */
export function pressedSubject(target: Element): Element | null {
  const control = target.closest(CONTROL);
  if (control) return (control instanceof HTMLLabelElement && control.control) || control;
  return target.closest('body > *');
}

/** Whether `now` is the element that was `before`, or has taken its place because a list was drawn again. */
export const isSameSubject = (before: Element | null, now: Element | null): boolean =>
  before === now || (before instanceof HTMLElement && now === currentElementOf(before));
