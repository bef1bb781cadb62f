/** The styles that decide where a text area breaks its lines. */
const LAYOUT_STYLES = [
  'font-family',
  'font-size',
  'font-weight',
  'font-variant-numeric',
  'line-height',
  'letter-spacing',
  'text-autospace',
  'tab-size',
  'padding',
  'white-space',
  'overflow-wrap',
  'word-break',
];

/**
 * Returns the position of a character of a text area in the window. The browser does not tell it, so the text is laid
 * out again in a hidden element with the same styles.
 */
export function characterBoxOf(textArea: HTMLTextAreaElement, index: number): DOMRect {
  const copy = document.createElement('div');
  const style = getComputedStyle(textArea);
  for (const name of LAYOUT_STYLES) copy.style.setProperty(name, style.getPropertyValue(name));
  const { left, top } = textArea.getBoundingClientRect();
  Object.assign(copy.style, {
    position: 'fixed',
    visibility: 'hidden',
    boxSizing: 'border-box',
    left: `${left}px`,
    top: `${top - textArea.scrollTop}px`,
    width: `${textArea.clientWidth}px`,
  });

  const character = document.createElement('span');
  character.textContent = textArea.value.charAt(index);
  copy.append(textArea.value.slice(0, index), character, textArea.value.slice(index + 1));
  document.body.append(copy);
  const box = character.getBoundingClientRect();
  copy.remove();
  return box;
}
