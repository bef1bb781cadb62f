import { systemTimers, type Timers } from '@velmora/core/time/timers';
import { createStore, type StoreApi } from 'zustand/vanilla';

export interface MakePace {
  /** How much the progress increases at a time: below 30, below 70 and below 99 percent. */
  steps: readonly [number, number, number];
  everyMs: number;
}

export const IMAGE_MAKE_PACE: MakePace = { steps: [3, 1.5, 0.5], everyMs: 500 };
/** A clip takes minutes, so its progress is slower. */
export const VIDEO_MAKE_PACE: MakePace = { steps: [3, 1.5, 0.5], everyMs: 2000 };

export interface GeneratingProgress {
  /** In percent. */
  progress: number;
  start(): void;
  /** Called when generating has ended, successfully or not. */
  stop(): void;
}

/**
 * The progress bar of a card that generates something. It is only an estimate, because models do not report their
 * progress.
 */
export function createGeneratingProgress(
  pace: MakePace,
  timers: Pick<Timers, 'every'> = systemTimers,
): StoreApi<GeneratingProgress> {
  let endTicks = () => {};
  return createStore<GeneratingProgress>()((set, get) => ({
    progress: 0,
    start() {
      endTicks();
      set({ progress: 0 });
      endTicks = timers.every(pace.everyMs, () => {
        const { progress } = get();
        if (progress < 99) set({ progress: progress + stepFrom(progress, pace) });
      });
    },
    stop() {
      endTicks();
      set({ progress: 100 });
    },
  }));
}

function stepFrom(progress: number, { steps: [first, second, third] }: MakePace): number {
  if (progress < 30) return first;
  return progress < 70 ? second : third;
}
