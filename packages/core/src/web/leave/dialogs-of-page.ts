const OPEN = new Set<() => void>();
/** What waits until no dialog is open. */
const WAITING = new Set<() => void>();

/**
 * `isFromOutside` is true from the moment at which a click outside of the page opens another page, such as on a system
 * notification or in a system menu, until that other page is rendered.
 */
export const nextMove = { isFromOutside: false };

/** Lets the shell close a dialog together with the page for which it was opened. Returns the function that ends this. */
export function closeWithPage(close: () => void): () => void {
  OPEN.add(close);
  return () => {
    OPEN.delete(close);
    // The dialog may have opened the next one.
    queueMicrotask(() => OPEN.size === 0 && WAITING.forEach((act) => act()));
  };
}

/**
 * For a screen that goes because somebody else has deleted its subject: a dialog over it stays until the person has
 * closed it, with what they have typed there. Calls `act` then, or at once if none is open. Returns the function that
 * cancels it.
 */
export function onceDialogsAreClosed(act: () => void): () => void {
  if (OPEN.size === 0) {
    act();
    return () => {};
  }
  const actOnce = () => {
    WAITING.delete(actOnce);
    act();
  };
  WAITING.add(actOnce);
  return () => void WAITING.delete(actOnce);
}

export const hasDialogs = (): boolean => OPEN.size > 0;

/** Returns the function that closes the dialogs that are open now, unless they have closed by then. */
export function closerOfDialogs(): () => void {
  const openNow = [...OPEN];
  return () => openNow.filter((close) => OPEN.has(close)).forEach((close) => close());
}
