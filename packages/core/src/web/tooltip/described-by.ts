/** The disabled controls inside an element, those of a disabled fieldset included. */
export const DISABLED_CONTROLS =
  'button:disabled, input:disabled, select:disabled, textarea:disabled, [aria-disabled="true"]';

/** What names a control beside its own words. */
export const NAMING_ATTRIBUTES: readonly string[] = ['aria-label', 'aria-labelledby', 'title'];

/** What may change whether, and by which words, a control is described. */
export const FOLLOWED_ATTRIBUTES: readonly string[] = [
  'disabled',
  'aria-disabled',
  'aria-describedby',
  ...NAMING_ATTRIBUTES,
];

/** The words that a screen reader says for the control; empty when it has none. */
export function nameOf(control: Element): string {
  return (
    wordsOfLabels(control) ||
    flat(control.getAttribute('aria-label')) ||
    flat(control.textContent) ||
    flat(control.getAttribute('title'))
  );
}

/** Whether a description by these words would only repeat the control's name. */
export function isNamedBy(control: Element, words: string): boolean {
  return nameOf(control) === flat(words);
}

/** Whether the control's author describes it by these very words; `ownId` is the description that asks. */
export function isDescribedBy(control: Element, words: string, ownId: string): boolean {
  const ids = idsOf(control, 'aria-describedby').filter((id) => id !== ownId);
  return ids.some((id) => flat(control.ownerDocument.getElementById(id)?.textContent) === flat(words));
}

/** Adds the id behind those that the element's author wrote, once. */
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

/** The words of the elements that `aria-labelledby` lists. */
export function wordsOfLabels(control: Element): string {
  return idsOf(control, 'aria-labelledby')
    .map((id) => flat(control.ownerDocument.getElementById(id)?.textContent))
    .filter(Boolean)
    .join(' ');
}

/** Every run of white space as one space, none at the ends. */
export function flat(words: string | null | undefined): string {
  return (words ?? '').replace(/\s+/g, ' ').trim();
}
