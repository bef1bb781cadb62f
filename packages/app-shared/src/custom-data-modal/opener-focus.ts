import { systemTimers, type Timers } from '@velmora/core/time/timers';

/** Remembers which element opened each linked row, so that the focus returns there when the row is closed. */
export function createOpenerFocus({ after }: Pick<Timers, 'after'> = systemTimers) {
  const openers = new Map<string, HTMLElement>();
  let next: HTMLElement | null = null;
  let stopWaiting = () => {};

  return {
    /** Saves the focused element as the opener of the row's dialog. */
    keep(rowId: string) {
      const opener = document.activeElement;
      if (opener instanceof HTMLElement && opener !== document.body) openers.set(rowId, opener);
    },
    /** Must be called when the row's dialog has closed. Its opener gets the focus after the next render. */
    giveBack(rowId: string) {
      next = openers.get(rowId) ?? null;
      openers.delete(rowId);
    },
    /** Must be called after each render that changed the dialogs. */
    drawn() {
      stopWaiting();
      const opener = next;
      next = null;
      if (!opener) return;
      // This waits a moment, because the closing dialog moves the focus itself after this render.
      stopWaiting = after(0, () => {
        if (opener.isConnected) opener.focus({ preventScroll: true });
      });
    },
    forget() {
      openers.clear();
      next = null;
    },
  };
}
