const OPEN = new Set<() => void>();

/**
 * `isFromOutside` is true from the moment at which a click outside of the page opens another page, such as on a system
 * notification or in a system menu, until that other page is rendered.
 */
export const nextMove = { isFromOutside: false };

/** Lets the shell close a dialog together with the page for which it was opened. Returns the function that ends this. */
export function closeWithPage(close: () => void): () => void {
  OPEN.add(close);
  return () => void OPEN.delete(close);
}

export const hasDialogs = (): boolean => OPEN.size > 0;

/** Returns the function that closes the dialogs that are open now, unless they have closed by then. */
export function closerOfDialogs(): () => void {
  const openNow = [...OPEN];
  return () => openNow.filter((close) => OPEN.has(close)).forEach((close) => close());
}
