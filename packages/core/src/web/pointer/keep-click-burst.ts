import { asDrawnNow } from '../keyboard/as-drawn-now';

const CONTROL =
  'a, button, input, select, textarea, summary, label, [tabindex], [role=option], [role^=menuitem]';

/** What a click is for: the control under the pointer, or else the page or dialog around. */
function subjectOf(target: Element): Element | null {
  const control = target.closest(CONTROL);
  if (control) return (control instanceof HTMLLabelElement && control.control) || control;
  return target.closest('body > *');
}

/**
 * The first click of two may take its row away, or open something under the pointer. The second one would then press the
 * button of the next row, which slid into its place. So the further clicks of a burst only count for the control that got
 * the first one, and otherwise reach nothing. A control that is drawn anew in each place needs a key of its own, since React
 * would hand the old button to the next row.
 */
export function keepClickBurst(page: Window): () => void {
  let first: Element | null = null;

  const hear = (event: MouseEvent) => {
    // Keys and scripts click without a count.
    if (event.detail === 0 || !(event.target instanceof Element)) return;
    const subject = subjectOf(event.target);
    if (event.detail === 1) first = subject;
    if (subject === first || (first instanceof HTMLElement && subject === asDrawnNow(first))) return;
    event.preventDefault();
    event.stopImmediatePropagation();
  };

  const types = ['click', 'dblclick'] as const;
  for (const type of types) page.addEventListener(type, hear, true);
  return () => {
    for (const type of types) page.removeEventListener(type, hear, true);
  };
}
