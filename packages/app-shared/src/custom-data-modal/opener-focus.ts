import { systemTimers, type Timers } from '@velmora/core/time/timers';

/** Which element opened each box above the page's own, so that the keyboard goes back there. */
export interface OpenerFocus {
  /** Notes the element in use as the opener of the row's box. */
  keep(rowId: string): void;
  /** The row's box has closed: its opener gets the focus after the next draw. */
  giveBack(rowId: string): void;
  /** Call it after each draw that changed the boxes. */
  drawn(): void;
  forget(): void;
}

export function createOpenerFocus({ after }: Pick<Timers, 'after'> = systemTimers): OpenerFocus {
  const openers = new Map<string, HTMLElement>();
  let next: HTMLElement | null = null;
  let stopWaiting = () => {};

  return {
    keep(rowId) {
      const opener = document.activeElement;
      if (opener instanceof HTMLElement && opener !== document.body) openers.set(rowId, opener);
    },
    giveBack(rowId) {
      next = openers.get(rowId) ?? null;
      openers.delete(rowId);
    },
    drawn() {
      stopWaiting();
      const opener = next;
      next = null;
      if (!opener) return;
      // A moment later, because the closing box moves the focus itself after this draw.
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
