import { useSecondClock } from '@velmora/hooks/shared/use-second-clock';
import { useStore } from 'zustand';

/** The time in milliseconds. It moves each second while `running`, and stands still otherwise. */
export function useClock(running: boolean): number {
  return useStore(useSecondClock(running).store, ({ nowMs }) => nowMs);
}
