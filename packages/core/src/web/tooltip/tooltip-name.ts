import { withSingleSpaces, wordsOfLabels } from './described-by';

const UNNAMED_ROLES = new Set([
  'caption',
  'code',
  'deletion',
  'emphasis',
  'generic',
  'insertion',
  'none',
  'paragraph',
  'presentation',
  'strong',
  'subscript',
  'superscript',
]);

/** Elements that must not have an accessible name unless they have a `role`. */
const UNNAMED_TAGS = new Set(
  'B BDI BDO CAPTION CODE DATA DEL DIV EM I INS P PRE Q S SAMP SMALL SPAN STRONG SUB SUP U'.split(' '),
);

/** Whether the element may have an accessible name. */
export function takesName(element: Element): boolean {
  const role = element.getAttribute('role')?.trim().split(/\s+/)[0];
  if (role) return !UNNAMED_ROLES.has(role);
  const tag = element.tagName.toUpperCase();
  return tag === 'A' ? element.hasAttribute('href') : !UNNAMED_TAGS.has(tag);
}

/** Whether the element has a name without `aria-label`, from the text inside it or from a label. */
export function hasOwnWords(element: Element): boolean {
  if (wordsOfLabels(element)) return true;
  if (element instanceof HTMLImageElement) return withSingleSpaces(element.alt) !== '';
  if (isField(element))
    return [...(element.labels ?? [])].some((label) => withSingleSpaces(label.textContent) !== '');
  return hasSpokenText(element);
}

/** The text in a field is its value and not its name. */
function isField(element: Element): element is HTMLInputElement | HTMLSelectElement | HTMLTextAreaElement {
  return (
    element instanceof HTMLInputElement ||
    element instanceof HTMLSelectElement ||
    element instanceof HTMLTextAreaElement
  );
}

/** Text within `aria-hidden` does not count, such as a × that is only drawn. */
function hasSpokenText(element: Element): boolean {
  if (withSingleSpaces(element.textContent) === '') return false;
  return [...element.childNodes].some((child) =>
    child instanceof Element
      ? child.getAttribute('aria-hidden') !== 'true' && hasSpokenText(child)
      : child.nodeType === Node.TEXT_NODE && withSingleSpaces(child.textContent) !== '',
  );
}
