/** Everything that decides where a text area breaks its lines. */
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
 * Where a character of a text area is in the window. A text area does not tell, so its text is laid out once
 * more in a hidden element of the same measures.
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
