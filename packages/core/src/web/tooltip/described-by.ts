/** Finds the disabled controls within an element, including those in a disabled fieldset. */
export const DISABLED_CONTROLS =
  'button:disabled, input:disabled, select:disabled, textarea:disabled, [aria-disabled="true"]';

/** Attributes that can give a control its accessible name. */
export const NAMING_ATTRIBUTES: readonly string[] = ['aria-label', 'aria-labelledby', 'title'];

/** The attributes that affect whether and how a control is described. */
export const FOLLOWED_ATTRIBUTES: readonly string[] = [
  'disabled',
  'aria-disabled',
  'aria-describedby',
  ...NAMING_ATTRIBUTES,
];

/** The accessible name of the control. Empty if it has none. */
export function nameOf(control: Element): string {
  return (
    wordsOfLabels(control) ||
    withSingleSpaces(control.getAttribute('aria-label')) ||
    withSingleSpaces(control.textContent) ||
    withSingleSpaces(control.getAttribute('title'))
  );
}

/** Whether a description with these words would only repeat the accessible name. */
export function isNamedBy(control: Element, words: string): boolean {
  return nameOf(control) === withSingleSpaces(words);
}

/** Whether the control already has a description with the same words. `ownId` is the id of the new description. */
export function isDescribedBy(control: Element, words: string, ownId: string): boolean {
  const ids = idsOf(control, 'aria-describedby').filter((id) => id !== ownId);
  return ids.some(
    (id) =>
      withSingleSpaces(control.ownerDocument.getElementById(id)?.textContent) === withSingleSpaces(words),
  );
}

/** Adds an id to `aria-describedby`, after those that the element already has. */
export function addDescription(element: Element, id: string): void {
  const ids = idsOf(element, 'aria-describedby');
  if (!ids.includes(id)) element.setAttribute('aria-describedby', [...ids, id].join(' '));
}

export function removeDescription(element: Element, id: string): void {
  const ids = idsOf(element, 'aria-describedby');
  if (!ids.includes(id)) return;
  const kept = ids.filter((other) => other !== id);
  if (kept.length > 0) element.setAttribute('aria-describedby', kept.join(' '));
  else element.removeAttribute('aria-describedby');
}

export function idsOf(element: Element, attribute: 'aria-describedby' | 'aria-labelledby'): string[] {
  return (element.getAttribute(attribute) ?? '').split(/\s+/).filter(Boolean);
}

/** The text of the elements in `aria-labelledby`. */
export function wordsOfLabels(control: Element): string {
  return idsOf(control, 'aria-labelledby')
    .map((id) => withSingleSpaces(control.ownerDocument.getElementById(id)?.textContent))
    .filter(Boolean)
    .join(' ');
}

/** Trims a text, and replaces all white space within it by single spaces. */
export function withSingleSpaces(words: string | null | undefined): string {
  return (words ?? '').replace(/\s+/g, ' ').trim();
}
