import { systemTimers, type Timers } from '@velmora/core/time/timers';
import { createStore, type StoreApi } from 'zustand/vanilla';

export interface LoadingBarState {
  visible: boolean;
  /** In percent, from 0 to 100. */
  progress: number;
  start(): void;
  finish(): void;
}

/** Navigations that are faster than this show no bar. */
const SHOW_DELAY_MS = 150;
const GROW_INTERVAL_MS = 200;
const FINISH_HIDE_MS = 300;
const START_PERCENT = 10;
/** While it waits, the bar comes closer to this value with every step, but never reaches it. */
const MAX_WAIT_PERCENT = 90;

/** Navigations may overlap: the first start shows the bar, and the last finish ends it. */
export function createLoadingBarStore(
  timers: Pick<Timers, 'after' | 'every'> = systemTimers,
): StoreApi<LoadingBarState> {
  let movesUnderWay = 0;
  // One timer is enough, because the bar either waits to appear, grows or fades.
  let stopTimer = () => {};

  return createStore<LoadingBarState>()((set, get) => {
    const grow = () => {
      const { progress } = get();
      set({ progress: progress + (MAX_WAIT_PERCENT - progress) / 5 });
    };
    const appear = () => {
      set({ visible: true, progress: START_PERCENT });
      stopTimer = timers.every(GROW_INTERVAL_MS, grow);
    };
    const vanish = () => set({ visible: false, progress: 0 });

    return {
      visible: false,
      progress: 0,
      start() {
        movesUnderWay += 1;
        if (movesUnderWay > 1) return;
        stopTimer();
        vanish();
        stopTimer = timers.after(SHOW_DELAY_MS, appear);
      },
      finish() {
        if (movesUnderWay === 0) return;
        movesUnderWay -= 1;
        if (movesUnderWay > 0) return;
        stopTimer();
        if (!get().visible) return;
        set({ progress: 100 });
        stopTimer = timers.after(FINISH_HIDE_MS, vanish);
      },
    };
  });
}
