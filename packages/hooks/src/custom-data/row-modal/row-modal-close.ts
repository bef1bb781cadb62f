import { systemTimers, type Timers } from '@velmora/core/time/timers';
import { atPress } from '@velmora/core/web/press/at-press';
import { createStore, type StoreApi } from 'zustand/vanilla';
import type { RowSaveHint } from './row-save-hint';
import type { RequiredHold } from './required-hold';

/** How long closing waits for the site at most. */
const LONGEST_WAIT_MS = 10_000;
const SECOND_WAIT_MS = 2_000;

export interface RowModalCloseParts {
  hold: Pick<RequiredHold, 'store' | 'beforeClose' | 'reveal'>;
  hint: Pick<RowSaveHint, 'store'>;
  flushEverything(): Promise<void>;
  /** Whether something typed is not saved yet. */
  hasUnsent(): boolean;
  onClose(): void;
  timers?: Pick<Timers, 'after'>;
}

export interface RowModalClose {
  /** `asking` is true while the person is asked whether to discard the new row. */
  store: StoreApi<{ asking: boolean }>;
  /** Resolves when it is decided whether the dialog closes. */
  requestClose(): Promise<void>;
  discard(): void;
  keepFilling(): void;
  /** Whether the dialog closes without what a required card keeps from being saved. */
  gaveUpEdits(): boolean;
}

export function createRowModalClose(parts: RowModalCloseParts): RowModalClose {
  const { hold, hint, flushEverything, hasUnsent, onClose, timers = systemTimers } = parts;
  const store = createStore(() => ({ asking: false }));
  let underWay: Promise<void> | null = null;
  /**
   * Called when the person asks again to close. The running attempt then waits only a little longer and closes in any
   * case.
   */
  let insist = () => {};
  /** Whether the last attempt kept the dialog open because something could not be saved. */
  let wasKeptOpen = false;
  let gaveUpEdits = false;
  let press = atPress();

  hint.store.subscribe(({ state }) => {
    if (state === 'saved' && wasKeptOpen) void closeOnceSaved();
  });

  /** The site has answered at last, and the person may still wait for the dialog to close. */
  async function closeOnceSaved(): Promise<void> {
    // The text of a body is saved before its copy.
    await flushEverything();
    if (underWay || !wasKeptOpen || hasUnsent()) return;
    wasKeptOpen = false;
    if (press.isStillWaiting()) onClose();
  }

  async function close(): Promise<void> {
    const step = hold.beforeClose();
    if (step === 'ask') store.setState({ asking: true });
    if (step !== 'close') return;

    gaveUpEdits = hold.store.getState().held;
    let mayStayOpen = !wasKeptOpen && !gaveUpEdits;
    const sent = flushEverything();
    const isAskedAgain = new Promise<void>((resolve) => {
      insist = () => {
        mayStayOpen = false;
        resolve();
      };
    });
    await Promise.race([
      atMost(wasKeptOpen ? SECOND_WAIT_MS : LONGEST_WAIT_MS, sent),
      isAskedAgain.then(() => atMost(SECOND_WAIT_MS, sent)),
    ]);
    wasKeptOpen = mayStayOpen && hasUnsent();
    if (!wasKeptOpen) onClose();
  }

  const atMost = (ms: number, work: Promise<void>) =>
    new Promise<void>((resolve) => {
      const stopWaiting = timers.after(ms, resolve);
      void work.finally(() => {
        stopWaiting();
        resolve();
      });
    });

  return {
    store,
    requestClose() {
      press = atPress();
      if (underWay) insist();
      return (underWay ??= close().finally(() => (underWay = null)));
    },
    discard() {
      gaveUpEdits = true;
      store.setState({ asking: false });
      onClose();
    },
    keepFilling() {
      store.setState({ asking: false });
      hold.reveal({ focus: true });
    },
    gaveUpEdits: () => gaveUpEdits,
  };
}
