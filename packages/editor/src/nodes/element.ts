/** Makes one of the plain elements that node views and widgets are drawn with. */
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

/** A button inside the body. Pressing it leaves the editor's focus and selection where they are. */
export function bodyButton(className: string, title?: string): HTMLButtonElement {
  const button = element('button', className);
  button.type = 'button';
  if (title) button.title = title;
  button.addEventListener('mousedown', (event) => event.preventDefault());
  return button;
}
