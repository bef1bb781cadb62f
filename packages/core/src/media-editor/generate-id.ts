/** Tells cards, themes and uploads apart on this page. It is never sent to the site. */
export function generateId(): string {
  return Math.random().toString(36).slice(2, 9);
}
