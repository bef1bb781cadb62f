import { currentElementOf } from '../keyboard/current-element';

const CONTROL =
  'a, button, input, select, textarea, summary, label, [tabindex], [role=option], [role^=menuitem]';

/** The element for which a click is meant: the control under the pointer, or else the page or dialog around it. */
function subjectOf(target: Element): Element | null {
  const control = target.closest(CONTROL);
  if (control) return (control instanceof HTMLLabelElement && control.control) || control;
  return target.closest('body > *');
}

/**
 * The first click of a double click may remove a row or open something under the pointer. The second click would then
 * press the button of the next row, which has moved to the same place. So further clicks only have an effect on the
 * control that received the first one. A control must have a different React key in each row, because React would
 * otherwise reuse the old button for the next row.
 */
export function keepClickBurst(page: Window): () => void {
  let first: Element | null = null;

  const handle = (event: MouseEvent) => {
    // Clicks by the keyboard or by a script have a `detail` of 0.
    if (event.detail === 0 || !(event.target instanceof Element)) return;
    const subject = subjectOf(event.target);
    if (event.detail === 1) first = subject;
    if (subject === first || (first instanceof HTMLElement && subject === currentElementOf(first))) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  };

  const types = ['click', 'dblclick'] as const;
  for (const type of types) page.addEventListener(type, handle, true);
  return () => {
    for (const type of types) page.removeEventListener(type, handle, true);
  };
}
