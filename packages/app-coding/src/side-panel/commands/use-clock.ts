import { useSecondClock } from '@velmora/hooks/shared/use-second-clock';
import { useStore } from 'zustand';

/** Returns the time in milliseconds. It is updated every second while `running` is true. */
export function useClock(running: boolean): number {
  return useStore(useSecondClock(running).store, ({ nowMs }) => nowMs);
}
