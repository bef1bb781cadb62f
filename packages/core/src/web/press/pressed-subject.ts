/**
 * Without the elements that are only focused so that the next Tab starts there, and without the box of `writeAhead`,
 * which belongs to an earlier press.
 */
const CONTROL =
  'a, button, input, select, textarea:not([data-written-ahead]), summary, label, canvas, [role=application], [tabindex]:not([role$=dialog], [role=menu], [data-kept-focus]), [role=option], [role^=menuitem], [contenteditable=true]';

/**
 * The element for which a press is meant: the control under the pointer, or else the card or row around it, if that can
 * be pressed anywhere. Such a card may have no role, so it is recognised by its cursor. Null if there is neither.
 */
export function pressedSubject(target: Element): Element | null {
  let area: Element | null = null;
  for (
    let at: Element | null = target;
    at && getComputedStyle(at).cursor === 'pointer';
    at = at.parentElement
  ) {
    if (at.matches(CONTROL)) return at;
    area = at;
  }
  return area ?? target.closest(CONTROL);
}
