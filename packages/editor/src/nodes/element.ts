/** Creates a simple element for node views and widgets. */
export function element<Tag extends keyof HTMLElementTagNameMap>(
  tag: Tag,
  className: string,
  ...children: (Node | string)[]
): HTMLElementTagNameMap[Tag] {
  const made = document.createElement(tag);
  if (className) made.className = className;
  made.append(...children);
  return made;
}

/** Creates a button inside the body. Clicking it does not change the editor's focus and selection. */
export function bodyButton(className: string, title?: string): HTMLButtonElement {
  const button = element('button', className);
  button.type = 'button';
  if (title) button.title = title;
  button.addEventListener('mousedown', (event) => event.preventDefault());
  return button;
}
