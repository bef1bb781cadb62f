import { flat, wordsOfLabels } from './described-by';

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

/** Elements whose own role, with no `role` attribute, may not be named. */
const UNNAMED_TAGS = new Set(
  'B BDI BDO CAPTION CODE DATA DEL DIV EM I INS P PRE Q S SAMP SMALL SPAN STRONG SUB SUP U'.split(' '),
);

/** Whether the element is of a kind that may have an accessible name. */
export function takesName(element: Element): boolean {
  const role = element.getAttribute('role')?.trim().split(/\s+/)[0];
  if (role) return !UNNAMED_ROLES.has(role);
  const tag = element.tagName.toUpperCase();
  return tag === 'A' ? element.hasAttribute('href') : !UNNAMED_TAGS.has(tag);
}

/** Whether something other than an `aria-label` names the element: words inside it or a label beside it. */
export function hasOwnWords(element: Element): boolean {
  if (wordsOfLabels(element)) return true;
  if (element instanceof HTMLImageElement) return flat(element.alt) !== '';
  if (isField(element)) return [...(element.labels ?? [])].some((label) => flat(label.textContent) !== '');
  return hasSpokenText(element);
}

/** What stands in a field is its value, never its name. */
function isField(element: Element): element is HTMLInputElement | HTMLSelectElement | HTMLTextAreaElement {
  return (
    element instanceof HTMLInputElement ||
    element instanceof HTMLSelectElement ||
    element instanceof HTMLTextAreaElement
  );
}

/** Screen readers pass over an × that is only drawn with a letter. */
function hasSpokenText(element: Element): boolean {
  if (flat(element.textContent) === '') return false;
  return [...element.childNodes].some((child) =>
    child instanceof Element
      ? child.getAttribute('aria-hidden') !== 'true' && hasSpokenText(child)
      : child.nodeType === Node.TEXT_NODE && flat(child.textContent) !== '',
  );
}
