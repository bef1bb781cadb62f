import { useEffect, useRef } from 'react';
import { whenIdle } from '@velmora/core/web/when-idle';

export type Schedule = (task: () => void) => void;

/** Schedules the work once in the life of its screen. It is not stopped when the screen goes. */
export function useScheduledOnce(
  work: (() => void | Promise<void>) | undefined,
  schedule: Schedule = whenIdle,
): void {
  const isScheduled = useRef(false);
  useEffect(() => {
    if (!work || isScheduled.current) return;
    isScheduled.current = true;
    schedule(() => void work());
  }, [work, schedule]);
}
