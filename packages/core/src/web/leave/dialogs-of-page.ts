const OPEN = new Set<() => void>();

/** Lets the shell close a dialog together with the page for which it was opened. Returns the function that ends this. */
export function closeWithPage(close: () => void): () => void {
  OPEN.add(close);
  return () => void OPEN.delete(close);
}

/** Returns the function that closes the dialogs that are open now, unless they have closed by then. */
export function closerOfDialogs(): () => void {
  const openNow = [...OPEN];
  return () => openNow.filter((close) => OPEN.has(close)).forEach((close) => close());
}
