/*
 * Shows one message at a time and clears it after its holding time. A newer message replaces the
 * older one.
 */
import { systemTimers, type Timers } from '@velmora/core/time/timers';
import { createStore, type StoreApi } from 'zustand/vanilla';

export const TOAST_MS = 2000;
export const LONG_TOAST_MS = 6000;

export type Notify = (message: string, holdMs?: number) => void;

export interface PageNoticeState {
  notice: string | null;
  flash: Notify;
  dispose(): void;
}

export type PageNoticeStore = StoreApi<PageNoticeState>;

/** The message line of the open page, which all its parts use. */
export function createPageNotice(timers: Pick<Timers, 'after'> = systemTimers): PageNoticeStore {
  let cancelTimer = () => {};
  return createStore<PageNoticeState>()((set) => ({
    notice: null,
    flash(notice, holdMs = TOAST_MS) {
      // Without this, the timer of the previous message would clear the new one too early.
      cancelTimer();
      cancelTimer = timers.after(holdMs, () => set({ notice: null }));
      set({ notice });
    },
    // Stops the pending timer but leaves the message in the state.
    dispose: () => cancelTimer(),
  }));
}
