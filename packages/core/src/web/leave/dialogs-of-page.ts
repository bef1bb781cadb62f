/** For each open dialog, the function that closes it. */
const OPEN = new Set<() => void>();
/** The functions to call once no dialog is open. */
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
    // The check comes a moment later, because the dialog may have opened another one.
    queueMicrotask(() => OPEN.size === 0 && WAITING.forEach((act) => act()));
  };
}

/**
 * Calls `act` once no dialog is open, or at once if there is none. Use it to leave a screen whose item somebody else has
 * deleted, because a dialog over it may contain typed text. Returns the function that cancels the call.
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
