/** A temporary id for cards, themes and uploads on this page. It is never sent to the site. */
export function generateId(): string {
  return Math.random().toString(36).slice(2, 9);
}
